#pragma once
#include "engine/core/component.h"

namespace Utility {

// Counts the frames that are drawn, over half seconds of real time.
class FPSUtility : public std::enable_shared_from_this<FPSUtility> {
public:
    static constexpr float fpsMeasurePeriod = 0.5f;
    int m_FpsAccumulator = 0;                                                 // those of the present period
    double m_FpsNextPeriod = 0;                                               // when it ends
    uint32_t currentFps = 0;                                                  // of the last one
    uint32_t m_nMinFps = 0, m_nMaxFps = 0, m_nFpsCount = 0, m_nTotalFps = 0;  // since the last Clean; 0: none yet

    void Start();
    void Update();  // once a frame
    void Clean();
    uint32_t GetMinFps();
    uint32_t GetMaxFps();
    uint32_t GetFpsCount();
    uint32_t GetTotalFps();
};

// The same as a component.
class FPSCounter : public engine::Component {
public:
    engine::SharedRef<FPSUtility> fpsUtility = std::make_shared<FPSUtility>();

    uint32_t currentFps() const;
    void Clean();
    uint32_t GetMinFps();
    uint32_t GetMaxFps();
    uint32_t GetFpsCount();
    uint32_t GetTotalFps();
    void Start() override;
    void Update() override;
};

}
