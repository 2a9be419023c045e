#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "minigames/games/aim_duel_arena/ambrosk/SerializableDictionary.h"
#include "minigames/games/aim_duel_arena/ambrosk/Tables.h"
#include "minigames/kits/small/Instances.h"

namespace Ambrosk {

class Thrower;

enum class EGameState { Ready, Battle, Over };
enum class GuideStep { None, Finder, Time };

// A match: whether it runs, who fights, and how it ends.
class GameMgr : public Object, public tq::Singleton<GameMgr> {
public:
    EGameState CurGameState = EGameState::Ready;
    GuideStep CurGuideStep = GuideStep::None;
    Ref<Thrower> mPlayer, mEnemy;
    Ref<Camera> mCamera;
    float mWeaponFxTime = 0;  // when a javelin last struck a weapon

    void Init();
    Vector3 GetScreenPoint(Vector3 worldPos) const;
    void CheckGameResult(bool isWin) { isWin ? GameWin() : GameFail(); }
    void GameWin();  // these two only in Battle; the host may close the level inside them
    void GameFail();
    void OnGameBackEvent();
    void CleanGameObj() { CleanData(); }
    void CleanData();
};

// The opponents' pictures by their ids.
class StringToSpriteDictionary : public SerializableDictionary<std::string, Ref<Sprite>> {};
class CrudReference : public Component {
public:
    StringToSpriteDictionary PathToSprite;
};
class SpriteFactoryService : public Object, public tq::Singleton<SpriteFactoryService> {
public:
    std::map<std::string, Ref<Sprite>> PathToUiSprite;
    Ref<Ambrosk::CrudReference> CrudReference;  // the level's

    Ref<Sprite> Get(const std::string& path) const;             // an Error for what isn't there
    Ref<Sprite> GetDynamic(const std::string& resource) const;  // none then
};

// What the level's root has: camera, background, music and pictures.
class ResBehaviour : public kits::WithInstance<ResBehaviour> {
public:
    Ref<Camera> camera;
    Ref<AudioSource> bgm;
    Ref<SceneObject> bg;
    Ref<Ambrosk::CrudReference> CrudReference;

    void Awake() override;
    void Start() override;
    void SetBgScale(float s) { bg->transform->localScale({s, s, 1}); }
    List<Vector3> GetWorldPos() const;  // the screen's corners: lower left and right, upper left and right
};

}
