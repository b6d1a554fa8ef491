// Pictures, sounds and films that nodes name. A tree of them is a play list, with a picture before a sound a slide
// show.
#pragma once

#include "outline/document.h"

// Music belongs to the selected node, and a play list to the choice of one of its nodes.
void StopForSelection(const Document& document, const Node* node);
bool StopPlayList();  // false when none plays
bool IsMediaPlaying();
void SelectNextMedia();  // behind the one that was played last

void PlayClickSound();
