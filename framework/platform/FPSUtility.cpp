/*
 * Measures the frame rate by counting drawn frames until a period has run out, then turning the
 * count into frames per second and adding it to the statistics. Start sets the first period's end
 * and Update counts and closes periods. Clean resets only the statistics, so the period under way
 * goes on. FPSCounter passes its calls on to the FPSUtility it holds.
 */
#include "framework/platform/FPSUtility.h"
#include "engine/core/clock.h"

DESCRIBE(Utility::FPSUtility) {
    CONSTANTS(fpsMeasurePeriod)
    FIELDS(m_FpsAccumulator, m_FpsNextPeriod, currentFps, m_nMinFps, m_nMaxFps, m_nFpsCount, m_nTotalFps)
    METHODS(Start, Update, Clean, GetMinFps, GetMaxFps, GetFpsCount, GetTotalFps)
}
DESCRIBE(Utility::FPSCounter, engine::Component) {
    STATE(fpsUtility)
    VIEWS(currentFps)
    METHODS(Clean, GetMinFps, GetMaxFps, GetFpsCount, GetTotalFps)
}

namespace Utility {
using engine::Time::realTime;

void FPSUtility::Start() {
    REPLACEABLE(Start);
    m_FpsNextPeriod = realTime() + fpsMeasurePeriod;
}

void FPSUtility::Update() {
    REPLACEABLE(Update);
    if (engine::Time::framesToPicture()) return;
    // Adding in 64 bits avoids signed overflow when the count is already the largest int.
    m_FpsAccumulator = int(int64_t(m_FpsAccumulator) + 1);  // scripts may have written any number
    if (realTime() <= m_FpsNextPeriod) return;
    // 30 frames in a period of 0.5 give 60. The step through int64_t keeps a negative count from
    // being converted straight from float to unsigned, which is undefined.
    currentFps = uint32_t(int64_t(float(m_FpsAccumulator) / fpsMeasurePeriod));
    m_FpsAccumulator = 0;
    // Counted from now rather than from the old end, so a long stall isn't followed by a row of
    // very short periods.
    m_FpsNextPeriod = realTime() + fpsMeasurePeriod;
    ++m_nFpsCount;
    m_nTotalFps += currentFps;
    if (m_nMinFps == 0 || currentFps < m_nMinFps) m_nMinFps = currentFps;
    if (m_nMaxFps == 0 || currentFps > m_nMaxFps) m_nMaxFps = currentFps;
}

void FPSUtility::Clean() {
    REPLACEABLE(Clean);
    m_nFpsCount = m_nTotalFps = m_nMinFps = m_nMaxFps = 0;
}
uint32_t FPSUtility::GetMinFps() {
    REPLACEABLE(GetMinFps);
    return m_nMinFps;
}
uint32_t FPSUtility::GetMaxFps() {
    REPLACEABLE(GetMaxFps);
    return m_nMaxFps;
}
uint32_t FPSUtility::GetFpsCount() {
    REPLACEABLE(GetFpsCount);
    return m_nFpsCount;
}
// The sum of the measured rates, not of frames: after 60 and 50 it is 110, and divided by
// GetFpsCount's 2 it gives the mean, 55.
uint32_t FPSUtility::GetTotalFps() {
    REPLACEABLE(GetTotalFps);
    return m_nTotalFps;
}

void FPSCounter::Start() {
    REPLACEABLE(Start);
    fpsUtility->Start();
}
void FPSCounter::Update() {
    REPLACEABLE(Update);
    fpsUtility->Update();
}
void FPSCounter::Clean() {
    REPLACEABLE(Clean);
    fpsUtility->Clean();
}
uint32_t FPSCounter::currentFps() const {
    REPLACEABLE(currentFps);
    return fpsUtility->currentFps;
}
uint32_t FPSCounter::GetMinFps() {
    REPLACEABLE(GetMinFps);
    return fpsUtility->GetMinFps();
}
uint32_t FPSCounter::GetMaxFps() {
    REPLACEABLE(GetMaxFps);
    return fpsUtility->GetMaxFps();
}
uint32_t FPSCounter::GetFpsCount() {
    REPLACEABLE(GetFpsCount);
    return fpsUtility->GetFpsCount();
}
uint32_t FPSCounter::GetTotalFps() {
    REPLACEABLE(GetTotalFps);
    return fpsUtility->GetTotalFps();
}

}
