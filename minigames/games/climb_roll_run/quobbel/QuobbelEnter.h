#pragma once
#include "engine/animation/spline.h"
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Entries.h"

// Quobbel: a runner follows a path and eats. Each obstacle tests its weight.
namespace Quobbel {
using namespace engine;

struct GameDataQuobbel {
    int gold = 0, score = 0;
};

// What the host opens. Its Pause doesn't stop the run.
class QuobbelEnter : public kits::LoggingEntry, public tq::Singleton<QuobbelEnter> {
public:
    static inline float bgmVolume = 1;
    bool isLoad = false;
    Color colorins{101 / 255.f, 119 / 255.f, 142 / 255.f};  // the ambient light of a level
    Event<> action;                                         // the run is stopped

    QuobbelEnter() { tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Win() { Report(true, "Win"); }

protected:
    void EndPlay() override { action(); }
};

// The root of a level: it adds the runner with its managers, and the finish course.
class LevelEnter : public Component {
public:
    static inline Ref<LevelEnter> _levelEnter;
    Ref<SplinePath> spline;
    List<Ref<SceneObject>> cucumberPars, hamburgerPars;
    int levelId = 0;
    Event<int> OnInit;
    bool isload = false;  // it is built

    void Awake() override { _levelEnter = this; }
    void Start() override;
    void Init(int levelId, Ref<Template> levelBase, Ref<Template> finishScene);
    void LoadComplete();
};

// Holds the state of the run, and passes the finger on.
class PlayerManager : public Component {
public:
    enum class GameState { Start, Gaming, Pause, End };
    static inline Ref<PlayerManager> instance;
    Event<> OnInit;
    Event<Vector2> OnPlayerMoveStart, OnPlayerMove, OnPlayerMoveEnd;
    Ref<SplinePath> spline;
    List<Ref<SceneObject>> cucumberPar, hamburgerPar;
    int levelNum = 1;
    GameState gameState = GameState::Start;
    bool isPress = false;

    void Awake() override { instance = this; }
    void Update() override;
    void Init(int level, Ref<SplinePath> path, List<Ref<SceneObject>> cucumbers, List<Ref<SceneObject>> hamburgers);
};

// The title, the guiding hand and the progress bar.
class UIManager : public Component {
public:
    static inline Ref<UIManager> instance;
    Ref<Text> levelNumText;
    Ref<Transform> GuideImage, handNode, progressNode;
    Ref<Image> progressImg;

    void Awake() override { instance = this; }
    void Init(int levelNum);
    void HideGuildImage();
    void SetProgressPos(float pos) { progressImg->fillAmount(std::min(pos, 1.f)); }
};

// A source for each kind of sound.
class AudioManager : public Component {
public:
    enum class AudioType { Click, Cucumber, RedDoor, Fail1, Fail, GreenDoor, jump1, Hamburger, Win, jump2, wall3, Glass };
    static inline Ref<AudioManager> instance;
    List<Ref<AudioSource>> audioSources;

    void Awake() override { instance = this; }
    void Start() override;
    void PlayAudio(AudioType type) { audioSources[int(type)]->Play(); }
};

// Objects by their names.
class LoadBehaviour : public Component {
public:
    List<Ref<Object>> loadList;
    bool isInit = false;

    const std::map<std::string, Ref<Object>>& dic();

private:
    std::map<std::string, Ref<Object>> dic_;
};

}
