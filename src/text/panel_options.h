// How the text panels look.
#pragma once

void ShowUsualColours();  // those of the settings, in every text panel
