/*
 * Leads through numbered scenes by the "level" number in the preferences, and scrolls a texture in
 * and out. levelloder picks the first scene from that number, nextlevel stores a new number and
 * loads another scene, and levelnumber shows the number to the player.
 */
#include "minigames/games/casual/kemyembora/Standalone.h"
#include "engine/data/preferences.h"
#include "engine/device/app.h"
#include "engine/draw/renderer.h"
#include "engine/math/random.h"
#include "engine/ui/graphic.h"

using namespace engine;

DESCRIBE(KemYembora::ui, Component) {
    FIELDS(privacyPolicy)
    STATICS(instance)
    METHODS(nextlevel, restart, PP, Ads, Vibrations)
}
DESCRIBE(KemYembora::levelloder, Component) {}
DESCRIBE(KemYembora::levelnumber, kits::FixedText) {}
DESCRIBE(KemYembora::offsettest, Component) { FIELDS(scrollSpeed, offset, waterin, waterout) }
DESCRIBE(KemYembora::rotater, Component) { STATE(over) }

namespace KemYembora {

static constexpr int LastScene = 30;

static void LoadRandomScene() {
    // The upper end is excluded, so this draws 1 to 30.
    LoadScene(std::to_string(Random::Range(1, LastScene + 1)));
    LogInfo(std::to_string(Preferences::GetInt("level")));
}

void ui::Start() {
    if (privacyPolicy) privacyPolicy->SetActive(false);
}
void ui::nextlevel() {
    int level = Preferences::GetInt("level");
    if (level > LastScene) {
        LoadRandomScene();
        // The number counts on though the scene is random: 31 becomes 32, which levelnumber then
        // shows.
        return Preferences::SetInt("level", level + 1);
    }
    int next = Scene::active()->number() + 1;
    Preferences::SetInt("level", next);
    LoadScene(std::to_string(next));
}
void ui::restart() { LoadScene(Scene::active()->name()); }
void ui::PP() {
    if (!privacyAddress.empty()) App::OpenAddress(privacyAddress);
}

void levelloder::Start() {
    // With no level stored, the scene falls back to 1.
    if (Preferences::GetInt("level") < LastScene) LoadScene(std::to_string(Preferences::GetInt("level", 1)));
    else LoadRandomScene();
}

std::string levelnumber::GetText() const { return "level " + std::to_string(Preferences::GetInt("level", 1)); }

void offsettest::Update() {
    auto Scroll = [&](float by) {
        offset += by;
        GetComponent<Renderer>()->material()->mainTextureOffset({0, offset});
    };
    // The texture moves by one length a second, so from 0 this ends after about half a second.
    if (waterin) {
        Scroll(Time::frameTime());
        waterin = offset <= 0.5f;
    }
    // Starting at 0.5, the way out to -0.5 takes about a second.
    if (waterout) {
        Scroll(-Time::frameTime());
        waterout = offset > -0.5f;
    }
}

}
