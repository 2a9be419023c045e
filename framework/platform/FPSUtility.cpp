#include "framework/platform/FPSUtility.h"
#include "engine/core/clock.h"

DESCRIBE(Utility::FPSUtility) {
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

void FPSUtility::Start() { m_FpsNextPeriod = realTime() + fpsMeasurePeriod; }

void FPSUtility::Update() {
    ++m_FpsAccumulator;
    if (realTime() <= m_FpsNextPeriod) return;
    currentFps = uint32_t(float(m_FpsAccumulator) / fpsMeasurePeriod);
    m_FpsAccumulator = 0;
    m_FpsNextPeriod = realTime() + fpsMeasurePeriod;
    ++m_nFpsCount;
    m_nTotalFps += currentFps;
    if (m_nMinFps == 0 || currentFps < m_nMinFps) m_nMinFps = currentFps;
    if (m_nMaxFps == 0 || currentFps > m_nMaxFps) m_nMaxFps = currentFps;
}

void FPSUtility::Clean() { m_nFpsCount = m_nTotalFps = m_nMinFps = m_nMaxFps = 0; }

}
