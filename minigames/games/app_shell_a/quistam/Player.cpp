#include "minigames/games/app_shell_a/quistam/Player.h"
#include "engine/animation/tween.h"
#include "engine/data/text.h"
#include "minigames/games/app_shell_a/quistam/Effects.h"
#include "minigames/games/app_shell_a/quistam/Enemies.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/ResultLayer.h"
#include "minigames/games/app_shell_a/quistam/meta/Showcase.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(QuistamEnter::Dressed, engine::Component) {
    FIELDS(mesh, normal, niuzai, zentavi, feixingyuan, baijinnan, zentaviMaozi, feixingyuanMaozi, qorandel, niuzaiMaozi, yuhangyuan)
    FIELDS(mianjunan, sunwukong, mianju, zhutou, jiangshi)
    ALIAS(mianjun, mianju)
}
DESCRIBE(QuistamEnter::Player, QuistamEnter::Dressed) {
    FIELDS(_animator, skinAnima, rotateObj, gunLeftParTrs, gunRightParTrs, smokePos, Smoke, mainCamera, uiCamera, CameraPos, followPos)
    FIELDS(shootPos, m_speed, lineRenderer, linePos, ray_1, ray_2)
    STATE(gunList_L, gunList_R, gunInfo, fanwei, danshu, cd, bulletNum, killNum, hitNum, headKillNum, _currentPoint, _index, isPass, isShop)
    STATE(isHit, isRestart, moveDir, gameStart, isMove, isJump, isTurn, isBoss, isHuaxing, isBossJump, path, p_index, shootT, isShoot,
          isBack, isCheck, isCloseRay)
    STATE(checkNum, enemy, enemy1, timeScale, normalTimeScale, inTeach, bossAnima)
    STATIC_ALIAS(_instance, instance)
    METHODS(Init, SetShootPos, CheckCloth, CheckGun, PassNormal, PassShop, PassInit, DieLoad)
}
DESCRIBE(QuistamEnter::PlayerTrigger, engine::Component) {
    STATE(isTri, t)
    STATIC_ALIAS(_instance, instance)
}
DESCRIBE(QuistamEnter::AnimaControl, engine::Component) { METHODS(TakeShoot, CloseShoot) }
DESCRIBE(QuistamEnter::BezierUtils, kits::BezierUtils) {}

namespace QuistamEnter {

// ---- his looks -------------------------------------------------------------------------------------------------------------------

void Dressed::Dress(int skin) {
    const std::pair<Ref<Material>, Ref<SceneObject>> looks[] = {
        {normal, baijinnan}, {zentavi, zentaviMaozi}, {feixingyuan, feixingyuanMaozi},
        {normal, qorandel},  {niuzai, niuzaiMaozi},   {normal, yuhangyuan},
        {normal, mianjunan}, {normal, sunwukong},     {normal, mianju},
        {normal, zhutou},    {normal, jiangshi}};
    for (auto& [material, part] : looks)
        if (part) part->SetActive(false);
    if (skin < 0 || skin >= int(std::size(looks))) return;
    for (auto& part : mesh) part->sharedMaterial(looks[skin].first);
    if (auto& part = looks[skin].second) part->SetActive(true);
}

// The guns below a hand, all on one layer.
List<Ref<SceneObject>> GunsOf(Ref<Transform> hand, int layer) {
    List<Ref<SceneObject>> guns;
    for (auto& gun : hand->child(0)->children()) {
        for (auto& part : gun->GetComponentsInChildren<Transform>(true)) part->object->layer = layer;
        guns.Add(gun->object);
    }
    return guns;
}

void Player::Awake() {
    MonoSingleton::Awake();
    gunList_L = GunsOf(gunLeftParTrs, LayerId::L12);
    gunList_R = GunsOf(gunRightParTrs, LayerId::L12);
}

void Player::CheckGun() {
    const auto& data = AppData::Instance();
    const auto& tables = *ConfigManager::instance;
    gunInfo = tables.Gun(data.curTank);
    fanwei = gunInfo.fanwei;
    danshu = gunInfo.danshu;
    cd = gunInfo.cd;
    GameInfo::instance->isLvShoot = data.curTank >= tables.Level(data.CurrentPoint).gunLv;
    SetShootPos();
    ShowOnly(gunList_L, data.curTank - 1);
    ShowOnly(gunList_R, data.curTank - 1);
}

void ShowGunInHand() {
    const int gun = AppData::Instance().curTank;
    for (auto& show : {Ref<GunStand>(GunShow::instance), Ref<GunStand>(ShowGun::instance)})
        if (show) show->SelectTank(gun);
    if (auto show = ShowPlayer::instance) show->SelectTank(gun);
    Player::instance->CheckGun();
}

void Player::PlayAll(const std::string& state) {
    _animator->Play(state, -1, 0);
    for (auto& figure : skinAnima) figure->Play(state, -1, 0);
}

// ---- start -----------------------------------------------------------------------------------------------------------------------

void Player::SetShootPos() {
    const int gun = AppData::Instance().curTank;
    const auto& muzzles = Assets_GunConfig::Instance()->list_ShootPos;
    if (!muzzles.empty()) shootPos->localPosition(muzzles[Clamp(gun, 1, muzzles.count()) - 1]);
}

void Player::Init() {
    auto& data = AppData::Instance();
    auto& game = *GameInfo::instance;
    game.isAdUp = game.isHostageDead = false;
    CheckCloth();
    CheckGun();

    killNum = hitNum = headKillNum = checkNum = 0;
    isShop = isCloseRay = isRestart = isTurn = isPass = isBossIn = inTeach = isHit = isHuaxing = isBossJump = false;
    StopRun();
    enemy = enemy1 = nullptr;
    moveDir = {1, 0, 0};
    _currentPoint = data.CurrentPoint;
    isBoss = ConfigManager::instance->Level(_currentPoint).isBoss == 1;
    PlayerTrigger::instance->Init();
    Time::timeScale(1);
    PlayAll("stand");

    const auto& checkpoints = RoadPool::instance->reliveList;
    _index = isBoss ? 0 : Clamp(data._index, 0, checkpoints.count());
    transform->position(_index ? checkpoints[_index - 1]->position() : Vector3());
    Reload(std::max(_index - 1, 0));
    if (_index) Phonebooth::Pass(checkpoints[_index - 1]);

    const auto body = rotateObj->GetComponent<RigidBody>();
    body->isKinematic(true);
    body->useGravity(false);
    transform->rotation(Quaternion::identity);
    rotateObj->eulerAngles({0, 90, 0});
    rotateObj->localPosition({});
    followPos->localPosition({0, 0.74f, -10});
    CameraPos->position(followPos->position());
    HideLine();
    if (auto& jumps = RoadPool::instance->jumpList; isBoss && !jumps.empty()) jumps[0]->enabled(true);
}

void Player::Reload(int stretch) {
    const auto& bullets = ConfigManager::instance->Level(_currentPoint).bulletNum;
    if (stretch >= bullets.count()) LogOrdinaryError(Fill("第{0}关少配置了子弹!!!", _currentPoint));
    bulletNum = bullets.empty() ? 0 : bullets[std::min(stretch, bullets.count() - 1)];
    if (auto screen = RunLayer::instance) screen->GetBulletInfo(bulletNum);
}

void Player::StartRun() {
    rotateObj->rotation(Quaternion::identity);
    isMove = gameStart = true;
    _animator->SetTrigger("Run");
    for (auto& figure : skinAnima) figure->SetTrigger("Run");
    Smoke->SetActive(true);
    SoundManager::instance->PlayFoot(SoundId(Random::Range(int(SoundId::foot1), int(SoundId::foot6) + 1)));
}

void Player::StopRun() {
    gameStart = isMove = isJump = isShoot = isBack = isCheck = false;
    shootT = 0;
    Smoke->SetActive(false);
    SoundManager::instance->PauseFoot();
}

// ---- the run ---------------------------------------------------------------------------------------------------------------------

void Player::FixedUpdate() {
    constexpr float BossFrom = 3.5f;
    if (!gameStart) return;
    CameraPos->position(Vector3::Slerp(CameraPos->position(), followPos->position(), 0.1f));
    if (!isBoss) PassCheckpoint();
    if (transform->position().x >= RoadPool::instance->End->position().x) return PassNormal();
    if (isMove) {
        transform->position(transform->position() + moveDir * (Time::fixedStep() * m_speed));
        if (isBoss && !isBossIn && transform->position().x >= BossFrom) {
            isBossIn = true;
            followPos->localPosition({0, 0.74f, -13});
        }
    }
    if (!isJump) return;
    transform->position(path[p_index]);
    if (p_index + 1 < path.count()) ++p_index;
    else Land();
}

void Player::PassCheckpoint() {
    const auto& checkpoints = RoadPool::instance->reliveList;
    if (checkpoints.empty()) return;
    const auto next = checkpoints[std::min(_index, checkpoints.count() - 1)];
    if (transform->position().x < next->position().x) return;
    if (_index + 1 < checkpoints.count()) {
        if (_index) {
            PlaySound(SoundId::ChangeBullet);
            PlayAll("huandan");
            EffectPool::instance->CreateOne(shootPos, shootPos->right(), 4);
            EffectPool::instance->CreateOne(shootPos, shootPos->right(), 5);
        }
        PlaySound(SoundId::Cundang);
        auto& game = *GameInfo::instance;
        auto mark = Instantiate(game.CundangAnima, game.transform);
        mark->transform->position(next->position() + Vector3(1.5f, 1.05f, 0.8f));
        game.cundangList.Add(mark);
        Phonebooth::Pass(next);
        Reload(_index++);
    } else _index = 0;
    AppData::Instance()._index = _index;
}

void Player::TurnAbout() {
    rotateObj->Rotate({0, 180, 0}, true);
    moveDir = -moveDir;
    isTurn = false;
    const Vector3 view = followPos->localPosition();  // the camera looks ahead of him
    followPos->localPosition({moveDir.x < 0 ? -2 * mainCamera->transform->localPosition().x : 0, view.y, view.z});
}

void Player::KeepYaw() { rotateObj->eulerAngles({0, rotateObj->eulerAngles().y, 0}); }

// The trigger's name is the state of the figures, with a code for where to look and the seconds: "leap1_2". Its first child is where
// the leap ends; the second bends the way, and its name says how far to lean. A third one means that there is nothing to aim at.
void Player::Jump(Ref<Transform> trigger) {
    const std::string& name = trigger->name();
    isCloseRay = trigger->childCount() > 2;
    isBossJump = isBoss && !isCloseRay;
    isHuaxing = name.starts_with('h');
    if (isTurn) TurnAbout();
    isTurn = trigger->object->tag == "TurnTo";

    const std::string& lean = trigger->child(1)->name();
    if (lean.ends_with('l')) KeepYaw();
    else if (lean.size() > 2 && (lean.back() == '+' || lean.back() == '-')) {
        const float degrees = float(ToInteger(lean.substr(lean.size() - 3, 2)).value_or(0));
        rotateObj->eulerAngles({0, rotateObj->eulerAngles().y, lean.back() == '+' ? degrees : -degrees});
    }

    timeScale = Time::timeScale();
    const Vector3 start = PlayerTrigger::instance->transform->position() + Vector3(0, 0.2f, 0), mid = trigger->child(1)->position();
    end_ = trigger->child(0)->position();
    if (name == "run") path = BezierUtils::GetBeizerList(start, mid, end_, 100);
    else {
        PlayAll(name);
        const bool right = std::abs(DeltaAngle(rotateObj->eulerAngles().y, 0)) <= 10;
        const char code = name.size() > 2 ? name[name.size() - 3] : ' ';
        const auto look = [&](float first, float second) {
            ray_1->localEulerAngles({0, -90, first});
            ray_2->localEulerAngles({0, -90, second});
        };
        if (isHuaxing) look(-15, -25);
        else {
            if (code == '5' || (!right && code == '4')) look(0, 0);
            else if ((code == '1' || code == '4') == right) look(30, 40);
            else look(-30, -40);
            EffectPool::instance->CreateOne(smokePos, {}, 6);
        }
        constexpr float FirstLevels[] = {0.5f, 0.6f, 0.7f, 0.8f, 0.9f};
        const int level = AppData::Instance().CurrentPoint;
        if (level >= 0 && level < int(std::size(FirstLevels))) Time::timeScale(FirstLevels[level]);
        path = BezierUtils::GetBeizerList(start, mid, end_, 50 * Clamp(name.back() - '0', 1, 9));
        if (auto& jumps = RoadPool::instance->jumpList; isBoss && jumps.count() > 1 && !jumps[1]->enabled()) {
            jumps.RemoveAt(0);
            jumps[0]->enabled(true);
            LogInfo("开启一个.....");
        }
    }
    p_index = 0;
    isJump = true;
    isMove = false;
    Smoke->SetActive(false);
    SoundManager::instance->PauseFoot();
}

void Player::Land() {
    KeepYaw();
    p_index = 0;
    Time::timeScale(1);
    SoundManager::instance->UnPauseFoot();
    EffectPool::instance->CreateOne(smokePos, {}, 6);
    isShoot = isJump = isHuaxing = false;
    isMove = true;
    Smoke->SetActive(true);
    transform->position({transform->position().x, end_.y, transform->position().z});
    if (isTurn) {
        TurnAbout();
        LogInfo("转向...");
    }
    if (isPass) PassNormal();
}

// ---- aiming ----------------------------------------------------------------------------------------------------------------------

constexpr float LineLength = 10, LineStep = 0.5f;

static RaycastHit Ahead(Vector3 from, Vector3 direction, float length) {
    static const int sight = Physics::DefaultMask & ~LayerMask({"L13", "L14"});  // but for himself and the jump triggers
    return Physics::Raycast(from, direction, length, sight);
}
static Ref<EnemyItem> EnemyOf(const RaycastHit& hit) {
    return hit && hit.collider->object->tag == "Enemy" ? hit.collider->GetComponentInParent<EnemyItem>() : nullptr;
}

void Player::ShowLine() {
    isShoot = true;
    lineRenderer->positionCount(3);
}

void Player::DrawLine(float length) {
    const Vector3 from = linePos->position(), to = from + linePos->right() * length;
    lineRenderer->positions = {from, to, to};
}

void Player::Slow() { Time::timeScale(SlowMotion); }

void Player::ReleaseSlowMotion() {
    if (--checkNum >= 1) return;
    checkNum = 0;
    Time::timeScale(normalTimeScale);
}

void Player::Update() {
    if (!gameStart || Time::timeScale() == 0) return;
    if (isShoot && !isCloseRay) {
        if (shootT < LineLength) DrawLine(shootT += LineStep);
        else Trace();
    } else if (!isShoot && isBack && lineRenderer->positionCount()) {
        if (shootT > 0) DrawLine(shootT -= LineStep);
        else {
            isBack = false;
            HideLine();
        }
    }
    if (isJump && !isCloseRay) Look();
}
void Player::LateUpdate() {  // the line leaves his gun where that is seen
    auto& line = lineRenderer->positions;
    if (line.count() < 3 || (isShoot && isCloseRay)) return;
    if (line[1] == line[2]) DrawLine(Vector3::Distance(line[0], line[1]));
    else line[0] = linePos->position();
}

// Two looks ahead: the nearer one to the ground wakes an enemy, and the other slows time down when there is something to hit.
void Player::Look() {
    constexpr float Far = 5.5f, Near = 5;
    if (isCheck)
        if (const auto hit = Ahead(ray_1->position(), ray_1->right(), Far)) {
            const std::string& tag = hit.collider->object->tag;
            if (auto seen = EnemyOf(hit); seen && !seen->isCut && !seen->isHit) {
                if (seen->enemyType == EnemyType::Hostage) ++AppData::Instance().savePeople;
                else ++checkNum;
                seen->isCut = true;
                Slow();
            } else if ((tag == "drum" || tag == "Jiantou" || tag == "lock" || tag == "reflex") && Time::timeScale() != SlowMotion) {
                Slow();
                LogInfo("减速");
            }
            if (!isShoot) ShowLine();
        }
    if (auto woken = EnemyOf(Ahead(ray_2->position(), ray_2->right(), Near))) woken->Wake();
}

void Player::LetGo(Ref<EnemyItem>& held) {
    constexpr int Noticed = 4;  // frames under the line
    if (!held || !held->isIn || held->inTime <= Noticed) return;
    if (held == enemy && held->isHited && held->enemyType == EnemyType::Boss) Time::timeScale(normalTimeScale);
    held->inTime = 0;
    held->isOut = true;
    held->_t = 0;
    held = nullptr;
}

void Player::Trace() {
    constexpr float Sight = 5, AfterRicochet = 3;
    const Vector3 from = linePos->position(), along = linePos->right();
    const auto hit = Ahead(from, along, Sight);
    if (hit && hit.collider->object->tag == "reflex") {
        const Vector3 on = Vector3::Reflect(hit.point - from, -hit.collider->transform->right());
        lineRenderer->positions = {from, hit.point, hit.point + on * LineLength};
        const Vector3 way = on.normalized();
        if (auto seen = EnemyOf(Ahead(hit.point + way * 0.01f, way, AfterRicochet))) {
            Slow();
            enemy1 = seen;
            enemy1->isIn = true;
        } else LetGo(enemy1);
    } else DrawLine(LineLength);

    if (auto seen = EnemyOf(hit)) {
        enemy = seen;
        enemy->isIn = true;
        if (AppData::Instance().isKillTeach || inTeach) return;
        ++AppData::Instance().teachNum;
        inTeach = true;
        StartRoutine(waitTeach());
    } else LetGo(enemy);
}

Routine Player::waitTeach() {
    co_await NextFrame();
    LogInfo("进入教学...");
    Time::timeScale(0);
    RunLayer::instance->TeachUI->SetActive(true);
    Report("2", "新手引导点击屏幕击杀敌人");
}

// ---- the end ---------------------------------------------------------------------------------------------------------------------

bool Player::End() {
    gameStart = false;
    return !std::exchange(over_, true);
}

void Player::PassInit() {
    auto& data = AppData::Instance();
    RunLayer::instance->bulletDi->SetActive(false);
    if (data.CurrentPoint < data.MaxPoint) {
        ++data.CurrentPoint;
        LogInfo("过关+1...");
    } else {
        if (data.MaxPoint < RoadPool::instance->roadList.count() - 1) {
            data.CurrentPoint = ++data.MaxPoint;
            LogInfo("下一关...");
        } else {
            data.CurrentPoint = 0;
            LogInfo("回到第一关...");
        }
        LogInfo("过最高关+1...");
    }
    data._index = _index = 0;
    Time::timeScale(1);
    StopRun();
    isPass = true;
    HideLine();
    rotateObj->localEulerAngles({0, 90, 0});
}

void Player::PassNormal() {
    QuistamEnter::Instance()->WinIsSure();
    PassInit();
    GameInfo::instance->MakeRoom(transform->position());
    StartRoutine(LoadResult());
}

Routine Player::LoadResult() {
    PlayAll("winner" + std::to_string(Random::Range(0, 3)));
    const Vector3 at = followPos->position();
    Tweens::LocalMoveTo(CameraPos,
                        {transform->position().x - mainCamera->transform->localPosition().x, at.y, followPos->localPosition().z + 5}, 1)
        .SetEase(Ease::OutSine);
    co_await Seconds(3);
    UIManager::instance->OnClose(true);
}

void Player::PassShop() {
    isShop = true;
    PassInit();
    PlayAll("stand");
    UIManager::instance->ShowLayer<ResultLayer>();
}

void Player::Die(Vector3 push, Vector3 at) {
    constexpr float Strength = 0.03f;
    if (isPass && !gameStart) return;  // he has won already
    if (std::exchange(isHit, true)) return;
    HideLine();
    PlayAll("die");
    const auto body = rotateObj->GetComponent<RigidBody>();
    body->isKinematic(false);
    body->useGravity(true);
    body->AddForceAtPosition(push * Strength, at, ForceMode::Impulse);
    StopRun();
    DieLoad();
}

void Player::DieLoad() {
    Time::timeScale(0.5f);
    Tweens::LocalMoveZ(CameraPos, followPos->localPosition().z + 2.5f, 0.5f);
    StartRoutine(DieLoadResult());
}

Routine Player::DieLoadResult() {
    co_await Seconds(1);
    Time::timeScale(1);
    UIManager::instance->HideDlg<shella::SpeedTipDlg>();
    UIManager::instance->OnClose(false);
}

// ---- his feet, and his clips -----------------------------------------------------------------------------------------------------

void PlayerTrigger::Init() {
    t = 0;
    isTri = false;
    transform->localPosition({});
    transform->localRotation(Quaternion::identity);
}

void PlayerTrigger::OnTriggerEnter(Ref<Collider> other) {
    auto& player = *Player::instance;
    if (!player.gameStart) return;
    if (other->object->tag == "End_gun") {
        other->GetComponentInParent<ObsItem>()->OpenDoor();
        return player.PassShop();
    }
    if (other->object->layer != LayerByName("L14") || std::exchange(isTri, true)) return;
    player.Jump(other->transform);
}

void PlayerTrigger::Update() {
    constexpr int Pause = 20;
    if (!Player::instance->gameStart || !isTri || ++t < Pause) return;
    t = 0;
    isTri = false;
}

void AnimaControl::TakeShoot() {
    auto& player = *Player::instance;
    if (!player.gameStart) return;
    player.isShoot = true;
    player.lineRenderer->positionCount(3);
    if (std::exchange(player.isCheck, true)) return;
    LogInfo("允许检测");
}

void AnimaControl::CloseShoot() {
    auto& player = *Player::instance;
    if (!std::exchange(player.isCheck, false)) return;
    player.isShoot = false;
    player.isBack = true;
}

}
