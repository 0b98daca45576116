/*
 * Wraps the XGBoost C library: load builds a booster from the bytes of a model file, and predict
 * runs a single row of features through it. Failed library calls become exceptions, which load
 * catches and logs, while predict leaves them to its caller. Both work on the same booster handle,
 * which is null after a failed load.
 */
#include "src/tarvik_sdk/ads/floors/fill_model.h"

#include "platform/base/log.h"

#include <memory>
#include <omp.h>
#include <stdexcept>
#include <utility>
#include <xgboost/c_api.h>

namespace ad {

namespace {

constexpr char predictConfig[] = R"({"type": 0,"training": false,"iteration_begin": 0,"iteration_end": 0,"strict_shape": false})";

void checkCall(int status, const char* call)
{
    if (status == 0)
        return;
    const std::string reason = XGBGetLastError(); // A stack trace follows its first line.
    throw std::runtime_error(std::string("error in ") + call + ": " + reason.substr(0, reason.find('\n')));
}

}

void FillModel::load(const std::string& bytes, const std::string& name)
{
    omp_set_num_threads(1); // Otherwise the library starts a thread for each core.
    // The old model goes first, so a failed load does not leave it in use.
    unload();
    try {
        if (bytes.size() < 2) // The library looks at the first two bytes without asking whether they are there.
            throw std::runtime_error("the model file is missing or empty");
        checkCall(XGBoosterCreate(nullptr, 0, &_booster), "XGBoosterCreate");
        checkCall(XGBoosterLoadModelFromBuffer(_booster, bytes.data(), bytes.size()), "XGBoosterLoadModelFromBuffer");
    } catch (const std::runtime_error& failure) {
        os::log(os::LogError, "ads", "【StrategyAlgorithmRC】计算出错 " + name + ": " + failure.what());
        unload();
    }
}

float FillModel::predict(std::span<const float> features) const
{
    // OpenMP keeps this setting per calling thread, so the call in load does not cover a
    // prediction on another thread.
    omp_set_num_threads(1);
    DMatrixHandle row = nullptr;
    checkCall(XGDMatrixCreateFromMat(features.data(), 1, features.size(), 0, &row), "XGDMatrixCreateFromMat");
    // Owns the row once its creation has succeeded, and frees it even when a later check throws.
    const std::unique_ptr<void, int (*)(DMatrixHandle)> owner(row, XGDMatrixFree);

    const bst_ulong* shape = nullptr;
    bst_ulong dimensions = 0;
    const float* classes = nullptr;
    checkCall(
        XGBoosterPredictFromDMatrix(_booster, row, predictConfig, &shape, &dimensions, &classes), "XGBoosterPredictFromDMatrix");
    // The order matters: shape[1] exists only if there are two dimensions.
    if (dimensions != 2 || shape[1] < 2)
        throw std::runtime_error("the model has fewer than two outputs");
    return classes[1];
}

void FillModel::unload()
{
    if (_booster)
        XGBoosterFree(std::exchange(_booster, nullptr));
}

}
