#pragma once
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_a/gastrel/Blocks.h"
#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"

namespace GastrelEnter {

class CameraFollow;
class DimianItem;

enum class AnimName { walk01, jump01, jump02, jump03, stand, lose_00, jump_win };

// The runner. A swipe sends it straight on until something stops it. Below its feet grows a stack of tiles, which bridges take.
class PlayerControl : public MonoSingleton<PlayerControl> {
public:
    bool gameStart = false;      // the run is on; off while a dialog lies over it
    bool gameOver = false;       // a result was decided,
    bool gameResult = false;     // and this is it
    bool gameReadyOver = false;  // on the finish straights: no more swipes
    bool dieBool = false;        // stands still: after the result, and while it is teleported
    bool moveBoolIng = false;    // slides
    bool mouseBool = false;      // this touch has already had its slide
    bool isUpMouse = true;       // the finger was lifted since the last slide began

    int moveDirection = 0;
    List<Vector3> direction{Vector3::left, Vector3::right, Vector3::forward, Vector3::back};
    float moveSpeed = 18;
    float sensitivity = 0.5f;  // pixels in a frame that make a swipe
    float offsetTime = 0.05f;  // seconds from one look at the finger to the next

    Ref<Transform> moveObj, rayPoint;
    Ref<Transform> dimianObj;           // holds the stack
    Ref<Transform> dimianOnAvator;      // where the character stands, on top of it
    List<Ref<SceneObject>> playerList;  // a character for each skin
    Ref<CameraFollow> followY;
    Ref<Transform> axisX;
    Ref<SceneObject> trial;

    int showCount = 0;                  // tiles on the stack
    List<Ref<DimianItem>> dimianItems;  // from below
    int combo = 0;                      // tiles in quick succession

    void Init();
    void StartGame() {
        moveBoolIng = gameOver = gameReadyOver = dieBool = false;
        gameStart = true;
    }
    void StandAt(Vector3 start);
    bool Busy() const { return moveBoolIng || gameOver || gameReadyOver; }  // no button may disturb it
    void CheckRay();
    int OpenWay() const;  // a direction in which one can slide
    void FreshEndPoint(Vector3 pos) { endPoint = {pos.x, 0, pos.z}; }
    void FreshStartPoint(float x, float z) { startPoint = {x, 0, z}; }
    void PlayAnim(AnimName name, bool nowPlay = false);
    void ShowPlayerObj();

    void InitDimian(int dimianCount);  // tiles that the run begins with
    void AddDimian(Ref<DimianItem> tile);
    bool ReduceDimian(Ref<Transform> hole);  // false: the hole stays open
    void OnLastReduceDimian();

    void OnResult(bool isSuccess);
    void Revive();      // takes the runner back from the block that ended the run
    void NoRevive();    // gives up, which closes the game
    void BackToMain();  // from the pause

    void OnEnable() override { Init(); }
    void Update() override;
    void LateUpdate() override;

private:
    friend class PlayerTrigger;
    Routine OutTime();
    Routine PlayAnim1(AnimName name, float delay);
    Routine MoveTele(Vector3 target);
    Routine ActExit(Callback<void()> fn);
    Routine EndCombo();
    void Swipe(Vector2 moved);
    RaycastHit Ahead(int way) const;
    void Redirect(Vector3 end);
    void EndSlide();
    void PutOnStack(Ref<DimianItem> tile);
    void FreshHeight();
    void ClearCourse();

    int finger_ = 0;  // the last that came down: thumbs take turns, and the next is often there before the other is lifted
    float timer = 0;
    Vector3 endPoint;    // of the slide
    Vector3 startPoint;  // the last safe place before or on a bridge
    // What acts when the slide ends:
    Ref<CubeCorner> curCubeCorner;
    Ref<CubeTeleport> curCubeTeleport;
    Ref<CubeArrow> curCubeArrow;
    Ref<CubeDanger> curCubeDanger;
    Ref<Animator> playerAnim;
    AnimName _curPlayerAnimName = AnimName::stand;
    RoutineHandle comboCore, tele_;
};

// Hears what the runner touches.
class PlayerTrigger : public Component {
public:
    Ref<PlayerControl> playerControl;
    void OnTriggerEnter(Ref<Collider> other) override;
};

}
