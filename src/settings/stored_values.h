// The single values of the settings file: options, texts, numbers, colours. Lists are kept by their own rows.
#pragma once

#include "settings/shared_files.h"

void LoadValues(const IniFile& file);
Values ValuesToStore();  // in the order of the file
