// LSL: C in states.
#pragma once

#include "srcgen/compiled/c_generator.h"

class LslGenerator : public CGenerator {
 public:
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
};
