#pragma once

// What the user does in the window reaches the documents: selecting and editing nodes, typing into their texts,
// dropping files, closing the window. Once the window exists.
void ConnectDocuments();
