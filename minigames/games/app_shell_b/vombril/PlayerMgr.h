#pragma once
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_b/vombril/Fighter.h"
#include "minigames/games/app_shell_b/vombril/GestureRecognizer.h"

namespace VombrilEnter {

// A stroke on the screen. It fades after the finger is lifted, and is then used for another one.
class LineProxy {
public:
    static constexpr float HIDE_TIME = 1;
    ItemState State = ItemState::None;

    explicit LineProxy(Ref<SceneObject> line);
    void SetData();
    void SetLine(const List<Vector3>& points);
    void HideLine() { isHide = true; }
    void ClearData();
    void Update();

private:
    void SetAlpha(float alpha);
    Ref<SceneObject> ItemGO;
    Ref<LineRenderer> lineRender;
    Color lineColor;
    bool isHide = false;
    float curTime = 0;  // since it began to fade
};

// The finger's side of the battle: each piece of a stroke throws the fighter, a drawn shape casts a skill.
class PlayerMgr : public Singleton<PlayerMgr> {
public:
    static constexpr int DEFAULT_PLAYER_BLOOD = 200;
    Ref<PlayerItemView> view;   // the fighter; the same object for all attempts
    bool IsPlayerMove = false;  // the finger has moved it in this battle: before that, enemies wait

    void Init() override;
    void Clear() override;
    void StartBattle();
    void Update();
    void FixedUpdate();

private:
    void CreateView();
    void GetATKTarget();
    void OnEnemyATK(int damage) { view->BeAtk(damage); }
    void OnBeforeBattleBonus(BonusType type);
    void OnPlayerDeath() { shell.SendMsg(SendType::GameLoss); }
    void OnRestartGame();
    void OnSkillStart() { CanMove = false; }
    void OnSkillComplete() { CanMove = true; }
    void OnPlayerMoveComplete();
    void OnTryShowNearEnemy(List<Vector3> positions);

    void OnCtrlDown(std::shared_ptr<PointerEvent> event) { CheckDown(event->position); }
    void OnCtrlDrag(std::shared_ptr<PointerEvent> event);
    void OnCtrlUp();
    void CheckDown(Vector2 at);
    std::optional<Vector3> CheckHit(Vector2 at);
    void AddLinePos(Vector3 p);
    void AddPos(Vector3 p);
    void ClearLines();
    Routine Recognize(GestureRecognizer::Line drawn);

    bool CanMove = true;  // no skill is under way
    Ref<Camera> camera;   // of the surface that strokes are drawn on
    Ref<GestureRecognizer> recognizer;
    List<std::unique_ptr<LineProxy>> lineProxyList;
    LineProxy* line = nullptr;     // that is being drawn
    List<Vector3> linePosList;     // its latest points
    GestureRecognizer::Line data;  // all of them
    Vector2 lastInputPos;          // pixels
    Vector3 lastPos, lastHitPos, lastMovePos;
    bool ctrlDown = false;
    bool moveContinus = false;  // a lunge may go on, once a touch
};

}
