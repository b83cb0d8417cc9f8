// An unfolder library of the kind that does the whole job. It does what a test has written into its script.

#include <functional>

#include "unfolder/Blocks.h"

extern "C" {

std::function<unfolder::WholeJob> script;

std::int32_t dataM_app(char const* modelFile, char const* faceFile, char const* resultFile,
                       unfolder::UnfoldBlock* unfold, unfolder::ContourBlock* contour, char isUpdate)
{
  return script(modelFile, faceFile, resultFile, unfold, contour, isUpdate);
}
}
