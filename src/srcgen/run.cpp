#include "srcgen/run.h"

#include <utility>

#include "srcgen/generator.h"

GenerationRun::GenerationRun(TreeContext& tree, Target output)
    : context(tree), language(tree.language), generator(GetSrcGenerator(language)), target(output), focus_(tree) {}

RunScope::RunScope(GenerationRun& run, int language)
    : run_(run),
      before_(std::exchange(static_cast<RangeState&>(run), {})),
      language_(run.language),
      generator_(run.generator),
      treeLanguage_(run.context, language) {
  run.language = language;
  run.generator = GetSrcGenerator(language);
}

RunScope::RunScope(GenerationRun& run) : RunScope(run, run.language) {}

RunScope::~RunScope() {
  static_cast<RangeState&>(run_) = std::move(before_);
  run_.language = language_;
  run_.generator = generator_;
}
