#include "minigames/games/app_shell_b/stavimo/PlayerMgr.h"
#include "engine/data/text.h"
#include "minigames/games/app_shell_b/stavimo/CameraMgr.h"
#include "minigames/games/app_shell_b/stavimo/LevelMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(StavimoEnter::PlayerMgr, tessaly::Manager) {}

namespace StavimoEnter {

static Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }
Vector3 FlatWay(Vector3 from, Vector3 to) { return Flat(to - from).normalized(); }

// ---- the figure ----------------------------------------------------------------------------------------------------------------

void PlayerMgr::Init() {
    cameraGO = Instantiate(shell.assets.Load_Prefab("Main Camera"), GameObjectPool::Instance()->GameObjectPoolGO->transform);
    shell.RegisterMsg(SendType::PlayerMove, this, &PlayerMgr::OnPlayerMove);
    shell.RegisterMsg(SendType::PlayerEnter, this, &PlayerMgr::OnPlayerEnter);
    shell.RegisterMsg(SendType::CreatePlayer, this, &PlayerMgr::OnCreatePlayer);
    shell.RegisterMsg(SendType::DestroyPlayer, this, &PlayerMgr::OnDestroyPlayer);
    shell.RegisterMsg(SendType::AddTile, this, &PlayerMgr::OnAddTile);
    shell.RegisterMsg(SendType::AddEnemyTile, this, &PlayerMgr::OnAddEnemyTile);
    shell.RegisterMsg(SendType::PlayerDown, this, &PlayerMgr::OnPlayerDown);
    shell.RegisterMsg(SendType::MeetEnemy, this, &PlayerMgr::OnMeetEnemy);
}

void PlayerMgr::OnDestroyPlayer() {
    if (body) DestroyNow(body->object);  // it may be on its way to an enemy
    DestroyNow(std::exchange(Player, nullptr));
}

void PlayerMgr::OnCreatePlayer() {
    const Vector3 birth = LevelMgr::Instance()->Part("PlayerBirthPos")->position();
    Player = Instantiate(shell.assets.Load_Prefab("Player"), Flat(birth), Quaternion::identity,
                         GameObjectPool::Instance()->GameObjectPoolGO->transform);
    const auto root = Player->transform;
    body = root->Find("Body");
    rotateBody = root->Find("Body/body");
    anim = root->Find("Body/body/brevandolo_Q")->GetComponent<Animator>();
    textMesh = root->Find("Body/txtBattleNum")->GetComponent<TextMesh>();
    addTilePosTF = root->Find("AddTilePos");
    putTilePosTF = root->Find("PutTilePos");
    addPosStartPos_y = addTilePosTF->position().y;
    battleNum = int(ToInteger(textMesh->text).value_or(0));
    point = nullptr;
    enemyInfo = nullptr;
    IsFirstRun = true;
    IsMoving = IsRotating = IsJumping = IsPiling = false;

    ToolMgr::SetDoll(Player, anim, false, Hips);
    auto& tiles = *TileMgr::Instance();
    tiles.Init();
    tileStartScale = tiles.tileInitScale;
    tiles.InitTile(battleNum, addTilePosTF, putTilePosTF, root);
    const auto own = Player->GetComponent<Collider>();
    for (auto& part : Player->GetComponentsInChildren<Collider>(true))
        if (part != own) Physics::IgnoreCollision(own, part);
    CameraMgr::Instance()->m_Start();
}

void PlayerMgr::StartBattle() { shell.Coroutine(RunOntoGrid(LevelInfo::Instance()->PlayerBirthPos())); }
Routine PlayerMgr::RunOntoGrid(Vector3 target) {
    constexpr float Speed = 5, Near = 0.3f;
    anim->SetBool("Run", true);
    const auto root = Player->transform;
    while (Flat(target - root->position()).length() >= Near) {
        const Vector3 at = root->position();
        root->position(Vector3::MoveTowards(at, {target.x, at.y, target.z}, Speed * Time::frameTime()));
        co_await NextFrame();
    }
    root->position({target.x, root->position().y, target.z});
    IsFirstRun = false;
    anim->SetBool("Run", false);
    CameraMgr::Instance()->StartMove();
}

void PlayerMgr::TurnTo(Vector3 target) {
    const Vector3 way = FlatWay(body->position(), target);
    shell.StopCoroutineEx(turning);
    IsRotating = way != Vector3::zero;
    if (IsRotating) turning = shell.Coroutine(Turn(way));
}
Routine PlayerMgr::Turn(Vector3 way) {
    const auto goal = Quaternion::LookRotation(way);
    for (float share = 0.2f; share < 1 && Vector3::Angle(way, rotateBody->forward()) > 0.1f;) {
        share = std::min(share + 1.5f * Time::frameTime(), 1.f);
        rotateBody->rotation(Quaternion::Lerp(rotateBody->rotation(), goal, share));
        co_await NextFrame();
    }
    rotateBody->rotation(goal);
    IsRotating = false;
}

// ---- moves ---------------------------------------------------------------------------------------------------------------------

void PlayerMgr::OnPlayerMove(std::string direction) {
    const auto next = point ? point->next[direction] : nullptr;
    if (!next) return;
    enemyInfo = next->EnemyInfo;
    tempTarget = (enemyInfo ? point->GetEnemyFontPoint(next->transform) : next->transform)->position();
    settling.Kill();
    moveRate = 0;
    tempMoveTime = Vector3::Distance(Player->transform->position(), tempTarget) / MOVE_SPEED;
    IsMoving = true;
    TurnTo(tempTarget);
}

void PlayerMgr::m_Update() {
    if (!IsMoving) return;
    const auto root = Player->transform;
    const Vector3 at = root->position();
    moveRate = tempMoveTime > 0 ? moveRate + Time::frameTime() / tempMoveTime : 1;
    root->position(Vector3::Lerp(at, {tempTarget.x, at.y, tempTarget.z}, moveRate));
    if (Flat(tempTarget - root->position()).length() >= 0.2f) return;
    settling = Tweens::Sequence().Append(Tweens::MoveX(root, tempTarget.x, 0.2f)).Join(Tweens::MoveZ(root, tempTarget.z, 0.2f));
    IsMoving = false;
    if (enemyInfo) shell.Coroutine(JumpOnEnemy(enemyInfo->transform->position()));
}

Routine PlayerMgr::JumpOnEnemy(Vector3 enemy) {
    constexpr float Near = 0.2f;
    IsJumping = true;
    if (battleNum < enemyInfo->BattleNum) textMesh->enabled(false);
    else enemyInfo->HideTextMesh();
    TurnTo(enemy);
    anim->SetBool("Attack", true);
    body->SetParent(nullptr);
    const Vector3 start = body->position(), third = Flat(enemy - start) / 3;
    const Vector3 rise = start + third + Vector3(0, 1.5f, 0), fall = enemy - third + Vector3(0, 0.8f, 0);
    for (float t = 0.2f; Vector3::Distance(body->position(), enemy) >= Near;) {
        t = std::min(t + Time::frameTime(), 1.f);
        body->position(ToolMgr::BezierPoint(t, start, rise, fall, enemy));
        co_await NextFrame();
    }
    body->position(enemy);
}

// ---- duels ---------------------------------------------------------------------------------------------------------------------

void PlayerMgr::Battle() {
    if (!enemyInfo || !Player) return;
    shell.particles.CreateParticle(ParticleType::Hit, body->position() + Vector3::up);
    if (battleNum >= enemyInfo->BattleNum) return enemyInfo->EnemyDownAnim();
    body->SetParent(Player->transform);
    enemyInfo->AttackAnim();
}

void PlayerMgr::OnPlayerDown() {
    constexpr float Force = 13000;
    if (shell.states.curState != GameState::Battle) return;  // the host has ended it meanwhile
    ToolMgr::SetDoll(Player, anim, true, Hips,
                     enemyInfo ? FlatWay(enemyInfo->transform->position(), Player->transform->position()) * Force : Vector3());
    ToolMgr::DelayCallBack(shell, {this, &PlayerMgr::Lose}, 1.5f);
}
void PlayerMgr::Lose() {
    OnDestroyPlayer();
    shell.states.SwitchState(GameState::GameOver);
    shell.entry->Fail();
}

// ---- tiles ---------------------------------------------------------------------------------------------------------------------

List<Ref<Transform>> PlayerMgr::TileSort() const {
    List<Ref<Transform>> tiles = putTilePosTF->children();
    std::ranges::stable_sort(tiles, {}, [&](auto& tile) { return Vector3::Distance(tile->position(), Player->transform->position()); });
    return tiles;
}

void PlayerMgr::AddBattleNum() {
    if (++battleNum % TileMgr::REDUCE_PERCENT == 0) tileStartScale.z *= TileMgr::REDUCE_RATE;
    textMesh->text = std::to_string(battleNum);
}

void PlayerMgr::OnAddTile(Ref<TilePiece> piece) {
    const auto original = TileMgr::Instance()->tilePrefab;
    const auto tile =
        piece ? piece->object : GameObjectPool::Instance()->CreateObject("Tile", original, {}, original->transform->rotation());
    shell.particles.CreateParticle(ParticleType::Tile, tile->transform->position());
    AddBattleNum();
    Raise(Player->transform, TileMgr::Instance()->HeightAt(tileStartScale.z));
    SetHeight(addTilePosTF, addPosStartPos_y);
    tile->tag = "Tile";
    tile->transform->SetParent(putTilePosTF);
    tile->transform->position(addTilePosTF->position());
    tile->transform->localScale({});
    Tweens::ScaleTo(tile->transform, tileStartScale, 0.5f);
}

// The player's tiles slide below the enemy's, which rise; then the player steps over, and all are its own.
void PlayerMgr::OnAddEnemyTile() {
    IsPiling = true;
    body->SetParent(enemyInfo->transform);
    const auto tiles = TileSort();
    const Vector3 below = enemyInfo->addPosTF->position();
    piled = enemyInfo->putPosTF->childCount();
    onTheWay = tiles.count();
    scale_y = std::pow(TileMgr::REDUCE_RATE, std::ceil(float(piled) / TileMgr::REDUCE_PERCENT));
    shell.Coroutine(CountUp(piled));
    if (tiles.empty()) StepOver();
    for (int i = 0; i < tiles.count(); ++i) {
        tiles[i]->SetParent(enemyInfo->putPosTF);
        Tweens::MoveTo(tiles[i], below, 0.3f - 0.2f * i / tiles.count()).OnComplete([self = Ref(this), tile = tiles[i]] {
            self->OnTileMoved(tile);
        });
    }
}
void PlayerMgr::OnTileMoved(Ref<Transform> tile) {
    if (++piled % TileMgr::REDUCE_PERCENT == 0) scale_y *= TileMgr::REDUCE_RATE;
    const Vector3 full = TileMgr::Instance()->tileInitScale;
    tile->localScale({full.x, full.y, full.z * scale_y});
    Raise(enemyInfo->transform, HeightOf(tile));
    if (--onTheWay == 0) StepOver();
}
void PlayerMgr::StepOver() {
    Tweens::MoveTo(Player->transform, enemyInfo->transform->position(), 0.3f).OnComplete({this, &PlayerMgr::OnSteppedOver});
}
void PlayerMgr::OnSteppedOver() {
    body->SetParent(Player->transform);
    putTilePosTF = enemyInfo->putPosTF;
    putTilePosTF->SetParent(Player->transform);
    IsPiling = false;
}

Routine PlayerMgr::CountUp(int tiles) {
    constexpr float Total = 0.3f;
    constexpr int Many = 40;
    for (int i = 0; i < tiles; ++i) {
        AddBattleNum();
        if (tiles < Many || i % 3 == 0) co_await Seconds(Total / float(tiles));
    }
    IsJumping = false;
}

}
