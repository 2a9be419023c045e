#pragma once
#include "engine/core/callback.h"

namespace engine {

enum class HapticPreset {
    None = -1,
    Selection,
    Success,
    Warning,
    Failure,
    LightImpact,
    MediumImpact,
    HeavyImpact,
    RigidImpact,
    SoftImpact
};

namespace Haptics {

void PlayPreset(HapticPreset preset);  // None and unknown ones: nothing
void PlayEmphasis(float amplitude, float frequency);
void PlayConstant(float amplitude, float frequency, float seconds);
void Stop();

bool Supported();
bool Advanced();                     // amplitudes, not only on and off
void OnStopped(Callback<void()> f);  // also when there was nothing to feel
int Played();                        // since the start; the same without a motor

}
}
