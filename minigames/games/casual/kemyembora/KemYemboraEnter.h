#pragma once
#include "engine/device/sound.h"
#include "minigames/kits/kem/Kem.h"
#include "minigames/kits/small/Entries.h"

namespace KemYembora {
using namespace engine;

class checker;
struct Kit {
    static Ref<SceneObject> Level();
};

// The entry of the game in which pipes are turned until water reaches every tree.
class KemYemboraEnter : public kits::LoggingEntry, public tq::Singleton<KemYemboraEnter> {
public:
    Ref<Template> NowLevelGameobj;

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Finish() { Report(true, "Finish"); }

private:
    void BuildLevel();
};

class EventManager : public kem::EventManager<Kit> {};
class UIManager : public kem::InstanceBase<UIManager, Kit, kem::Screens> {};

// A sound by its name. Volume and pitch vary a little each time.
struct Sound {
    std::string name;
    Ref<AudioClip> clip;
    float volume = 0.75f, volumeVariance = 0.1f, pitch = 1, pitchVariance = 0.1f;
    bool loop = false;
    Ref<AudioSource> source;
};
class AudioManager : public kem::InstanceBase<AudioManager, Kit> {
public:
    List<Sound> sounds;

    void Awake() override;
    void Play(const std::string& name);
    void Pause(const std::string& name);

private:
    Ref<AudioSource> Varied(const std::string& name, bool pitchToo);  // none, with a warning, for an unknown one
};
void PlaySound(const std::string& name);  // in a level without sounds nothing

namespace UI {

// The screen's two buttons.
class UIMain : public Component {
public:
    void ResetGame() { KemYemboraEnter::Instance()->Again(); }
    void BackHome() { KemYemboraEnter::Instance()->Back(); }
};

}

namespace Script::GameCore::Level {

// The root of a level.
class KemYemboraLevel : public kem::Level<KemYemboraLevel, Kit> {
public:
    Ref<checker> Checker;
    Ref<Material> Water;    // each channel makes its own copy
    Ref<Material> Shuidao;  // not used

    void Awake() override;
};

}
using Script::GameCore::Level::KemYemboraLevel;

}
