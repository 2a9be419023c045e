#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "minigames/games/action/pembrovi/EventManager.h"
#include "minigames/games/action/pembrovi/FishControll.h"
#include "minigames/host/components/ScrollRectItem.h"
#include "minigames/kits/small/NamedActions.h"

namespace DezoroRevo::Pembrovi {

// Where a fish may begin.
struct FishPosition {
    float vx = 0, vy = 0;
};

// The picture behind the water.
class FishSceneBgView : public Component {
public:
    void InitBg(SharedRef<CsvFishScene> scene);  // an unknown one changes nothing
};

// The level: frames the sea, lets the fish in, follows the player, and decides who eats whom.
class LevelEnter : public Component {
public:
    Ref<UI::UGUIExtendMini::ScrollRectItem> itemList;  // the bar's objects: "levelName", "BtnItem"
    Ref<Transform> gameSceneTrf, gameTextTrf;          // the parents of the fish, and of their numbers
    Ref<SceneObject> leftColider, rightColider, upColider, downColider;
    Ref<SceneObject> waterEffect;  // a third of the water's surface
    List<Ref<SceneObject>> _waterEffect;
    Ref<FishSceneBgView> sceneBgView;
    Ref<Camera> fishCamera;
    Ref<Canvas> fishCanvas;
    Ref<Text> _btnText, _levelTxt;  // of the pause button; the target

    int _levelID = 0;
    kits::ActionTable _btnNames;
    SharedRef<CsvFishScene> _fishScene;
    bool _isGame = false;     // the level runs
    bool _isStart = false;    // the sea has been framed
    float _delayTime = 0.1f;  // between two fish of a lane

    Vector3 _cameraPosition, _movePosition;                                      // at the start; now
    float _left = 0, _right = 0, _up = 0, _down = 0;                             // what the camera sees at the start
    float _maxLeft = 0, _maxRigh = 0, _maxHeight = 0;                            // how far it goes
    float _maxMoveLeft = 0, _maxMoveRigh = 0, _maxMoveUp = 0, _maxMoveDown = 0;  // how far the joystick leads the player
    List<FishPosition> upFishPositions, middleFishPositions, downFishPositions;  // still free

    Vector3 _scall{1, 1, 1};
    Ref<SceneObject> _changeEffectObj;  // shines around a player who is about to grow
    Ref<ParticleSystem> _changeParticle;
    Ref<MainFish> _mainFish;
    Ref<FishArmature> _enemyArmature, _eatArmature;  // who bites the player; whom the player eats

    void Init(int levelId, const kits::ActionTable& btnNames);
    void Reset() { StartGame(); }
    void CloseCanvas();
    void EndPlay();  // nothing moves by itself any more
    void ClearAll();
    void OnClickBtn();
    void ShowPaused(bool paused);  // on that button
    void OnClickReset() { kits::RunAction(_btnNames, "Reset"); }
    void OnClickRetrun();

    void Start() override;
    void FixedUpdate() override;
    void OnDestroy() override;

    void StartGame();
    void CreateFishPosition();
    void CreateFish();
    Routine CreateUpFish();
    Routine CreateMiddleFish();
    Routine CreateDownFish();
    void ResurgenceFish(SharedRef<FishEntity> entity);
    Routine Win();
    Routine Fail();
    static float GetSqrt(float px, float py, float tx, float ty) { return Vector2::Distance({px, py}, {tx, ty}); }

    void OnOnGameJoystickStart(Common::EventBase obj);
    void OnDragAction(Vector3 position, Vector3 angle);
    void OnGameJoystickUp(Common::EventBase obj);

    void OnAnimationComplete(std::string type, ArmatureEvent eventObject);
    void OnEnemyAnimationComplete(std::string type, ArmatureEvent eventObject);
    void UpdateFishEntity(SharedRef<FishEntity> fe);

private:
    Routine End(std::string music, std::string command);
    void FrameSea();
    void FillGrid();
    void ShowBar();
    Routine FillLane(SharedRef<FishEntity> (FishControll::*next)(), List<FishPosition> LevelEnter::*places);
    void PlaceFish(SharedRef<FishEntity> entity, Vector3 place);

    void FollowPlayer();
    void Interact();
    void Swallow();
    void BiteInto(Ref<FishArmature> prey);
    void ReleaseEnemy();
    bool IsIn(const Ref<FishArmature>& fish, Vector2 box) const;
    void EndWith(Routine end);
    void Listen(bool on);

    RoutineHandle _closeGameRoutine;
};

}
