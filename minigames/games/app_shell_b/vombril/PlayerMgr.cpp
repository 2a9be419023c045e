#include "minigames/games/app_shell_b/vombril/PlayerMgr.h"
#include "engine/data/jobs.h"
#include "engine/draw/screen.h"
#include "minigames/games/app_shell_b/vombril/BattleMgr.h"
#include "minigames/games/app_shell_b/vombril/CameraMgr.h"
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(VombrilEnter::PlayerMgr, tessaly::Manager) {}

namespace VombrilEnter {

// ---- a stroke --------------------------------------------------------------------------------------------------------------------

LineProxy::LineProxy(Ref<SceneObject> line) : ItemGO(line), lineRender(line->GetComponent<LineRenderer>()) {
    lineColor = lineRender->sharedMaterial()->color();
}
void LineProxy::SetData() {
    State = ItemState::Use;
    ItemGO->SetActive(true);
}
void LineProxy::SetLine(const List<Vector3>& points) {
    lineRender->positionCount(points.count());
    lineRender->SetPositions(points);
}
void LineProxy::SetAlpha(float alpha) { lineRender->material()->color({lineColor.r, lineColor.g, lineColor.b, alpha}); }
void LineProxy::Update() {
    if (State != ItemState::Use || !isHide) return;
    curTime += Time::frameTime();
    SetAlpha(1 - curTime);
    if (curTime >= HIDE_TIME) ClearData();
}
void LineProxy::ClearData() {
    if (!ItemGO || !ItemGO->activeSelf()) return;
    curTime = 0;
    isHide = false;
    SetAlpha(1);
    SetLine({});
    State = ItemState::None;
    ItemGO->SetActive(false);
}

// ---- the fighter -----------------------------------------------------------------------------------------------------------------

void PlayerMgr::Init() {
    recognizer = shell.pool.Get("Env", "Recognizer", false)->GetComponent<GestureRecognizer>();
    OnRestartGame();
    CreateView();
    shell.RegisterMsg(SendType::CtrlDown, this, &PlayerMgr::OnCtrlDown);
    shell.RegisterMsg(SendType::CtrlDrag, this, &PlayerMgr::OnCtrlDrag);
    shell.RegisterMsg(SendType::CtrlUp, this, &PlayerMgr::OnCtrlUp);
    shell.RegisterMsg(SendType::HideLine, this, &PlayerMgr::ClearLines);
    shell.RegisterMsg(SendType::RestartGame, this, &PlayerMgr::OnRestartGame);
    shell.RegisterMsg(SendType::SkillStart, this, &PlayerMgr::OnSkillStart);
    shell.RegisterMsg(SendType::SkillComplete, this, &PlayerMgr::OnSkillComplete);
    shell.RegisterMsg(SendType::PlayerMoveComplete, this, &PlayerMgr::OnPlayerMoveComplete);
    shell.RegisterMsg(SendType::TryShowNearEnemy, this, &PlayerMgr::OnTryShowNearEnemy);
    shell.RegisterMsg(SendType::EnemyATK, this, &PlayerMgr::OnEnemyATK);
    shell.RegisterMsg(SendType::BeforeBattleBonus, this, &PlayerMgr::OnBeforeBattleBonus);
    shell.RegisterMsg(SendType::LevelCreateComplete, this, &PlayerMgr::CreateView);
    shell.RegisterMsg(SendType::PlayerDeath, this, &PlayerMgr::OnPlayerDeath);
}
void PlayerMgr::Clear() {
    view = nullptr;
    line = nullptr;
    lineProxyList.clear();
    recognizer = nullptr;
    camera = nullptr;
}

void PlayerMgr::CreateView() {
    const auto place = LevelMgr::Instance()->PlayerPointTR;
    if (!place) return;
    const auto figure = shell.pool.Get("Role", "Player", place, false);
    if (!view) view = New<PlayerItemView>();
    view->Init(figure);
    view->SetData(place);
    view->SetBlood(DEFAULT_PLAYER_BLOOD);
    shell.SendMsg(SendType::CreatePlayerComplete);
}
void PlayerMgr::StartBattle() {
    IsPlayerMove = false;
    GetATKTarget();
}
void PlayerMgr::GetATKTarget() {
    if (view) view->SetTarget(EnemyMgr::Instance()->GetNearEnemy(view->BodyTR));
}
void PlayerMgr::OnBeforeBattleBonus(BonusType type) {
    LogInfo(Format("bonusType {}", EnumName(type)));
    if (view) view->SetBonusEffect(type);
}
void PlayerMgr::OnRestartGame() {
    IsPlayerMove = ctrlDown = false;
    CanMove = true;
    ClearLines();
    data.clear();
    linePosList.clear();
    if (view) view->ClearData();
}

void PlayerMgr::Update() {
    const auto state = BattleMgr::Instance()->state;
    if (state != BattleState::Game && state != BattleState::GameOver) return;
    if (view) view->Update();
    for (auto& l : lineProxyList) l->Update();
}
void PlayerMgr::FixedUpdate() {
    if (view) view->FixedUpdate();
}

// ---- the finger ------------------------------------------------------------------------------------------------------------------

std::optional<Vector3> PlayerMgr::CheckHit(Vector2 at) {
    constexpr float RAY_DIS = 100;
    if (!camera) camera = FindByTag("UICamera")->GetComponent<Camera>();
    return ToolMgr::RayToPoint(at, RAY_DIS, "Default", camera);
}

void PlayerMgr::CheckDown(Vector2 at) {
    lastInputPos = at;
    const auto hit = CheckHit(at);
    if (!hit) return;
    lastHitPos = *hit;
    if (!line) {
        auto unused = std::ranges::find(lineProxyList, ItemState::None, [](auto& l) { return l->State; });
        if (unused == lineProxyList.end()) {
            lineProxyList.push_back(std::make_unique<LineProxy>(shell.pool.Get("Env", "Line", false)));
            unused = lineProxyList.end() - 1;
        }
        line = unused->get();
        line->SetData();
    }
    lastPos = *hit;
    AddLinePos(*hit);
    ctrlDown = moveContinus = true;
}

void PlayerMgr::OnCtrlDrag(std::shared_ptr<PointerEvent> event) {
    constexpr float LIMIT_DRAW = 15;
    const Vector2 at = event->position;
    const auto hit = CheckHit(at);
    if (!hit) return;
    if (!ctrlDown) return CheckDown(at);
    if (Vector2::Distance(lastInputPos, at) <= LIMIT_DRAW) return;
    lastMovePos = (*hit - lastHitPos).normalized();
    if (CanMove && view) view->MoveToTarget(lastMovePos);
    lastInputPos = at;
    lastHitPos = *hit;
    AddLinePos(*hit);
    IsPlayerMove = true;
}
void PlayerMgr::OnPlayerMoveComplete() {
    if (ctrlDown && std::exchange(moveContinus, false)) view->MoveContinus(lastMovePos);
}

void PlayerMgr::OnCtrlUp() {
    if (!std::exchange(ctrlDown, false)) return;
    shell.Coroutine(Recognize(std::exchange(data, {})));
    if (line) std::exchange(line, nullptr)->HideLine();
    linePosList.clear();
}

void PlayerMgr::AddLinePos(Vector3 p) {
    if (p == lastPos) AddPos(p);
    else
        for (const Vector3 q : ToolMgr::Bezier(lastPos, (lastPos + p) / 2, p, 10)) AddPos(q);
    lastPos = p;
    if (line) line->SetLine(linePosList);
}
void PlayerMgr::AddPos(Vector3 p) {
    constexpr int MOST = 1000;
    if (linePosList.count() >= MOST) linePosList.RemoveAt(0);
    linePosList.Add(p);
    data.Add(p);
}
void PlayerMgr::ClearLines() {
    for (auto& l : lineProxyList) l->ClearData();
    line = nullptr;
}

Routine PlayerMgr::Recognize(GestureRecognizer::Line drawn) {
    constexpr float scoreToAccept = 0.75f;
    const auto result = std::make_shared<GestureRecognizer::Result>();
    const auto job =
        Jobs::Run([drawn, result, patterns = recognizer->patterns] { *result = GestureRecognizer::Recognize(patterns, drawn); });
    if (Time::driven() > 0) job.Wait();  // the same in each run
    const std::function<bool()> ended = [job] { return job.finished(); };
    co_await Until(ended);
    const auto type = EnumFrom<DrawType>(result->id);
    if (view && type && result->score >= scoreToAccept) view->UseSkill(*type);
}

// ---- arrows to enemies out of sight ----------------------------------------------------------------------------------------------

void PlayerMgr::OnTryShowNearEnemy(List<Vector3> positions) {
    constexpr int MOST = 20;
    const Vector3 own = view->BodyTR->position();
    std::ranges::stable_sort(positions, {}, [&](Vector3 p) { return Vector3::Distance(p, own); });
    List<float> angles;
    for (const Vector3 p : positions) {
        const Vector2 seen = CameraMgr::Instance()->camera->WorldToScreenPoint(p);
        if (seen.x > 0 && seen.x < float(Screen::width) && seen.y > 0 && seen.y < float(Screen::height)) continue;
        const float angle = Vector3::Angle(Vector3::forward, p - own);
        angles.Add(p.x > own.x ? -angle : angle);
        if (angles.count() == MOST) break;
    }
    shell.SendMsg(SendType::ShowNearEnemy, angles);
}

}
