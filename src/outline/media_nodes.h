// Nodes that hold pictures, sounds and films.
#pragma once

#include "outline/tree.h"

bool IsImagePartNode(const Node* node);
bool IsBmpOrJpegPartNode(const Node* node);
bool IsRealMediaPartNode(const Node* node);
bool IsMediaPartNode(const Node* node);
bool IsPictureOrMediaPartNode(const Node* node);
bool IsMp3Node(const Node* node);
bool IsImageBodyNode(const Node* node);
bool IsMovieBodyNode(const Node* node);
