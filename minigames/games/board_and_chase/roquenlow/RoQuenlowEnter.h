#pragma once
#include "engine/ui/graphic.h"
#include "minigames/host/components/Music.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Glommet.h"
#include "minigames/kits/small/NamedActions.h"

// RoQuenlow: a prop is turned until its shadow shows a picture.
namespace RoQuenlow {
using namespace engine;

// The stage: its lights and backgrounds, and the pieces of the guides.
class LevelEnter : public Component {
public:
    Ref<Text> levelName, angleText;
    Ref<SceneObject> levelNode, winpar;  // the level's copy; the effect of a win
    List<Ref<SceneObject>> lights, backGrounds;
    List<Color> colors;
    Ref<Material> mat;                       // of the screen on which the shadow falls
    List<Ref<Texture>> shadowTextures;       // for it, one a background
    Ref<Image> hand, hand2, hand3;           // they show the drag, the flip and the twist
    Ref<Image> circle, tipImage;             // marks the flip button; the strip that twists
    Ref<Text> tipText, tipText3, tipText4;   // beside the three hands
    Ref<Text> tipText2;                      // a late word on what the picture is
    Ref<TextAsset> textAsset;                // the language table
    Ref<Transform> blackNode, levelPosNode;  // where the shadow is cast from; where the caption hangs
    Ref<AudioSource> musicAS, effectAS;
    int num = 0;  // of the background

    void Init(int levelId, const kits::ActionTable& btnNames, Ref<SceneObject> level);
    void SetLightActive(bool isActive);
    int GetNum() const { return num; }
};

struct GameData {
    int64_t gold = 0, score = 0;
};

// The game's entry object. It gathers the templates of seven bundles, and builds the stage with one level.
class RoQuenlowEnter : public kits::LoggingEntry, public kits::GlommetSingleton<RoQuenlowEnter> {
public:
    static inline kits::PrefabsTool allPrefabs;
    static inline float bgmVolume = 1, effectVolume = 1;
    GameData originData;
    Ref<LevelEnter> levelEnter;

    RoQuenlowEnter() {
        gameType = "303";
        playsAtReset = true;
        suspendTells = true;
    }
    bool winOutlivesFail() const override { return true; }
    void Open(int level, tq::Loader load, tq::Messager report) override;
    void Success();

    int WaitLoaderNumber() const { return waitLoaderNumber; }
    void WaitLoaderNumber(int outstanding);  // 0 builds the level
    void InitLevel(Ref<TextAsset> langtext);
    std::string GetLang(int id);  // with its escapes resolved

private:
    void LoadAllPrefab();
    void StartInstateGame();
    void EndPlay() override;

    int waitLoaderNumber = 0;
};

struct Kit {
    static constexpr bool makesSingletons = true;
    static Ref<SceneObject> Level() { return RoQuenlowEnter::Instance()->gameObj; }
};
using GlommetToolKit = kits::GlommetToolKit<Kit>;
class PrefabsToolMono : public kits::PrefabsToolMono {};
class GlommetObjectPool : public kits::GlommetObjectPool {};
class ObjectPoolManager : public kits::GlommetMonoSingleton<ObjectPoolManager, Kit, kits::GlommetPools> {};

// The cameras, and whether the level is over.
class GameManager : public kits::GlommetMonoSingleton<GameManager, Kit> {
public:
    Ref<Camera> mainCamera, uiCamera;
    Callback<void(bool)> OnGameOver;

    bool IsGameOver() const { return RoQuenlowEnter::Instance()->State() == tq::GAME_STATE::FINISH; }
    void GameOver(bool success);
};

// Sounds by name.
class AudioManager : public kits::GlommetMonoSingleton<AudioManager, Kit> {
public:
    Ref<AudioSource> effectAS;
    List<tq::MiniGameBase::SoundItem> effectAudioClipList;

    void PlayFX(const std::string& key);  // an unknown one is silent
};

}
