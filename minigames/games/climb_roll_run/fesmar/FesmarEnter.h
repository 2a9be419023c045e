#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/draw/lighting.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/FixedText.h"
#include "minigames/kits/small/FollowCamera.h"
#include "minigames/kits/small/NamedActions.h"
#include "minigames/kits/small/SoundByType.h"
#include "minigames/kits/starter/Events.h"

// Fesmar: a figure, braced between two walls, shoots itself upwards and must catch them again where they hold.
namespace Fesmar {
using namespace engine;

struct Kit {};
using EventMgr = starter::EventMgr<Kit>;

enum class EventEnum { None, FootTrigger, BodyTrigger, SliderTrigger, Init };
enum class SoundType { Ball, Boost, Fail, Ice, Iron, Success, Rope, Thorn, Wall, Wood, ParalelEnter, Paralel, ParalelExit };
enum class TipType { LevelTitle, StartTip };
constexpr int FigureLayer = 12, DebrisLayer = 16;

// A record for the host's store; the game stores nothing yet.
struct GameData {
    int gold = 0, score = 0;
};

// What the host opens.
class FesmarEnter : public kits::LoggingEntry, public tq::Singleton<FesmarEnter> {
public:
    static inline std::string LevelTitle = "Level", StartTip = "向下滑动即可跳跃";
    static inline float bgmVolumn = 0;
    kits::ActionTable btnLables;  // for the level's root, new with every level

    FesmarEnter() { tellsEach = true; }
    bool winOutlivesFail() const override { return true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Finish() { Report(true); }

protected:
    void EndPlay() override;
};

// The root of the game: it builds the tower, leads through the guide, makes the effects, and lets only the first ending through.
class FesmarLevelEnter : public kits::WithIns<FesmarLevelEnter> {
public:
    Ref<Text> levelTitle;
    Ref<Light> directionLight, originLight;  // the sun, and the host's
    Ref<Transform> levelParent, startTip, tempMainCamera;
    Ref<Transform> guideTrans, endTrans;  // a child for each step of the guide; the goal
    Ref<Animator> speedLineAnim;
    Ref<SceneObject> winEffect, tempLevelObj;
    Ref<Template> iceBreakPrefab, ballPrefab, woodBreakPrefab, wallBreakPrefab;
    Ref<Template> wallEffect, thornEffect, iceEffect, ironEffect, parallelEffect;
    kits::ActionTable btnNames;
    int levelId = 1, guideIndex = 0;
    Ref<Transform> leftParent, rightParent, player;
    float _originOrthographic = 0;            // the field of view without any charge
    bool L12_16 = false;                      // whether the host lets these layers pass through each other
    bool _startFlag = false;                  // the first jump has been made
    bool guideFlag = false, gameFlag = true;  // the guide is on; the level goes on

    void Awake() override;
    void OnDestroy() override;
    void Init(int levelId, const kits::ActionTable& btnNames, Ref<Template> levelObj, Ref<Template> playerObj);
    Ref<Transform> GetPlayer() const { return player; }
    void GameFail();
    void DelaySuccess();
    void GameSuccess();

    void SetGuide(bool closeFlag);
    void ShowGuide();
    void HideGuide() { guideTrans->object->SetActive(false); }
    void CloseTip();
    void PlaySpeedAnimation(bool stopFlag);
    void ChangeCameraSize(float addSize);
    Ref<Camera> camera() const { return tempMainCamera->GetComponent<Camera>(); }

    void LevelSet();
    Ref<Transform> GetRightTransform(Ref<Transform> leftTrans) const;  // its twin
    void MoveDown(float posY);                                         // what stands above a broken piece
    void IceBreak(Vector3 pos);
    void WoodBreak(Vector3 pos);
    void InitWallEffect(Vector3 pos);
    void InitThornEffect(Vector3 pos);
    void DelayRemove(float delay, Ref<SceneObject> obj) { Destroy(obj, delay); }

private:
    Ref<SceneObject> Make(Ref<Template> what, Vector3 pos) const;
    void End(const std::string& action);
};

// A label that shows one of the entry's texts.
class TextType : public kits::FixedText {
public:
    TipType type = TipType::LevelTitle;
    std::string GetText() const override;
};

// Follows the figure, and swings aside while that rides the bars.
class FixedFollowCamera : public kits::WithIns<FixedFollowCamera, kits::FollowCamera> {
public:
    float times = 0.5f;  // seconds of a swing

    void RotateCamera() { Swing(1.5f, 1, {10, -16, 0}); }
    void RecoverCamera() { Swing(0, -1, {}); }

private:
    void Swing(float x, float rise, Vector3 angles);
};

// Plays a clip for each SoundType.
class SoundManager : public kits::SoundByType<SoundManager, SoundType> {
public:
    SoundManager() { tellsOfMissingSource = false; }
    void Awake() override;
};

inline Ref<FesmarLevelEnter> Root() { return FesmarLevelEnter::Ins(); }
inline void Play(SoundType type, Ref<Transform> on = {}, bool loop = false) { SoundManager::Ins()->PlaySoundByType(type, loop, on); }

// Never runs once its owner is gone, so it may capture that one's `this`.
inline void After(float seconds, Ref<Object> owner, Callback<void()> f) { Tweens::DelayedCall(seconds, std::move(f)).SetTarget(owner); }

}
