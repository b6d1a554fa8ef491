// The number of the first line of the shown source, less one: of a part it may count on from the whole source. The next
// document begins with the first line again.
#pragma once

int& SourceLineOffset();
