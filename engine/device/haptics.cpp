#include "engine/core/describe.h"
#include "engine/core/engine.h"
#include "engine/device/haptics.h"
#include "engine/device/java.h"

DESCRIBE(engine::HapticPreset) {
    VALUES(None, Selection, Success, Warning, Failure, LightImpact, MediumImpact, HeavyImpact, RigidImpact, SoftImpact)
}

// A desktop has no motor: everything is counted, and ends at once.
namespace engine::Haptics {

static int played = 0;
static Callback<void()> onStopped;
static const AtStage stopping(Stage::Stopping, [] {
    played = 0;
    onStopped = {};
});

static void Felt() {
    ++played;
    onStopped.Try();
}
void PlayPreset(HapticPreset preset) {
    if (preset > HapticPreset::None && preset <= HapticPreset::SoftImpact) Felt();
}
void PlayEmphasis(float, float) { Felt(); }
void PlayConstant(float, float, float) { Felt(); }
void Stop() { onStopped.Try(); }
bool Supported() { return false; }
bool Advanced() { return false; }
void OnStopped(Callback<void()> f) { onStopped = std::move(f); }
int Played() { return played; }

// The same motor, for those who ask the phone's Java side.
static const AtStage answering(Stage::Started, [] {
    const std::string vibrator = "android.os.Vibrator";
    Java::Describe(Java::Activity().className(), "getSystemService", [=](auto&, const JavaArguments& a) {
        return a[0] == JavaValue("vibrator") ? JavaValue(JavaObject::New(vibrator)) : JavaValue();
    });
    Java::Describe(vibrator, "vibrate", [](auto&, auto&) {
        Felt();
        return JavaValue();
    });
});

}
