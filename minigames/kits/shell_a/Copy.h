#pragma once
#include "minigames/kits/small/Carried.h"
#include "minigames/kits/small/Instances.h"

// App shell A: screens, sounds, pools and saved data of a game with much around its levels. Each game carries a copy of it: see
// README.md.
namespace shella {
using namespace engine;
using kits::Carried, kits::MonoSingleton, kits::ShortName;

class BaseBehavior;
class EventManager;
class LanguageConfig;
class MergeGrid;
class ResourceManager;
class SoundManager;
class UIManager;

// What the shell reads of a game's saved record.
struct Switches {
    float volume = 1;
    bool isEffectOn = true, isMusicOn = true, isVibration = true;
};

// How a copy differs from the kit's defaults, which are the stacking runner's.
struct Differences {
    std::string space;                                  // "GastrelEnter": all classes in it belong to this copy
    std::string level;                                  // the template that holds the whole game
    std::string wonLine = "Finish", lostLine = "Fail";  // in the log
    Switches& (*switches)() = nullptr;
    Class* dlgIds = nullptr;       // its DlgId
    std::vector<Carried> carries;  // beside what every copy carries

    bool playsMusic = true;         // Play also takes the rows that are music
    bool musicIsLoud = true;        // at full volume with each new piece
    bool showsDialogsAgain = true;  // a dialog that is shown already hears of its new value, and is listed twice
    bool bendingGhosts = true;      // images with a texture also show the meshes that bones bend
    bool scrambledBundles = true;   // "name.u", one after the other; else plain files, all at once
};

// One game's copy of the shell: its differences, and all that is static in it. The managers are those of the level that stands.
class Copy : public Differences, public kits::Copies<Copy> {
public:
    Ref<UIManager> ui;
    Ref<SoundManager> sounds;
    Ref<EventManager> events;
    Ref<ResourceManager> resources;
    Ref<MergeGrid> grid;  // where a game has one

    explicit Copy(Differences differences);

    // The registry of components by name. A missing one is made, on an object of that name; none for one of another class.
    Ref<BaseBehavior> Get(const std::string& name, Class& c);
    template<class T> Ref<T> Get(const std::string& name) { return As<T>(Get(name, classOf<T>)); }
    void Destroy(const std::string& name);
    void Clear();

private:
    std::map<std::string, Ref<BaseBehavior>> m_singletons;
};

}
