#include "minigames/games/aim_duel_arena/hastervin/HastervinLevelEnter.h"
#include "engine/draw/particles.h"
#include "engine/math/color.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/aim_duel_arena/hastervin/Fighters.h"

DESCRIBE(Hastervin::HastervinLevelEnter, engine::Component) {
    FIELDS(rolePrefabList, weaponPrefabList, levelParent, startAnim, startIcon1, startIcon2, playerImg, enemyImg, playerHpImg, enemyHpImg)
    FIELDS(startName1, startName2, levelText, guidePanel, fingerTip, lastMask, headTips, roleTips, lastTips, playerDistance, enemyDistance)
    FIELDS(tempCanvas, textTipPrefab, groundEffect, failAnimtion, winEffect, tempMainCamera, tempUICamera)
    FIELDS(weaponPosList, weaponAngList, groundEffColor1, groundEffColor2, missDistance, bombArea)
    STATE(state, playerHp, playerMaxHp, playerAtk, enemyHp, enemyMaxHp, enemyAtk, player, enemy, rodeType, levelId, btnNames)
    STATE(gameFlag, currTags, lastTrans, successFlag, lastAttack, BombOver)
    VIEWS(Ins)
    METHODS(Init, InitStart, StartAnimation, GameStart, ShowGuide, DelayShowFinger, CloseFingerTip, GetLevelId, GetPlayer, GetEnemy,
            InitWeapon)
    METHODS(AttackOver, SetRoleTip, SetShowDistance, SetBowTarget, HasNewTarget, SetBlood, BombForce, JudgeMiss, ColliderHead, TextTip,
            TweenTo)
    METHODS(GoundEffect, GetAngles, GetExactPro, GetLastTransform, DelayNext, IsLastAttack, GameSuccess, GameFail, DelaySuccess, DelayFail)
}
DESCRIBE(Hastervin::FixedFollowCamera, kits::FollowCamera) {
    FIELDS(viewArea, backSpeed, posYArea)
    STATE(cameras, backView)
    VIEWS(Ins)
    METHODS(SetTarget, SetView)
}

namespace Hastervin {

constexpr int GuidedLevels = 2;
constexpr float TurnSmooth = 0.15f;  // of the camera, on its way to who is next
constexpr float AsideX = 750, BannerX = 670, BannerY = 263, HeadTipY = -1000, TipHeight = 66;

static std::string Whole(float v) { return Format("{:.0f}", std::trunc(v)); }
static void Look(Ref<Transform> at) { FixedFollowCamera::Ins()->SetTarget(at, TurnSmooth, true); }

// ---- the beginning -------------------------------------------------------------------------------------------------------------

void HastervinLevelEnter::Init(int level, const kits::ActionTable& actions, Ref<Template> field) {
    levelId = level;
    btnNames = actions;
    levelText->text(HastervinEnter::LevelTitle + " " + std::to_string(level));
    auto built = Instantiate(field, levelParent);
    built->transform->localPosition(Vector3::zero);
    rodeType = built->NeedComponent<SceneType>()->type;
    EventMgr::ExecuteEvent(EnumName(EventEnum::InitRole));
    CallLater("InitStart", 0.05f);
}

// The text of a health bar stands beside its fill.
static void ShowHealth(Ref<Image> fill, float hp, float maxHp) {
    fill->fillAmount(hp / maxHp);
    fill->transform->parent()->GetComponentInChildren<Text>()->text(Whole(hp) + "/" + Whole(maxHp));
}

void HastervinLevelEnter::InitStart() {
    const Level& row = GameData::levelData[levelId - 1];
    playerHp = playerMaxHp = row.playerHp;
    playerAtk = row.playerAtk;
    enemyHp = enemyMaxHp = row.enemyHp;
    enemyAtk = row.enemyAtk;
    ShowHealth(playerHpImg, playerHp, playerMaxHp);
    ShowHealth(enemyHpImg, enemyHp, enemyMaxHp);

    player = GetComponentInChildren<Player>()->transform;
    enemy = GetComponentInChildren<Enemy>()->transform;
    auto Portray = [](Ref<Transform> role, Ref<Text> name, std::initializer_list<Ref<Image>> pictures) {
        auto portrait = role->GetComponent<RoleIcon>();
        for (auto& picture : pictures) picture->sprite(portrait->icon);
        name->text(portrait->DisplayName());
    };
    Portray(player, startName1, {startIcon1, playerImg, playerDistance->Find("icon")->GetComponent<Image>()});
    Portray(enemy, startName2, {startIcon2, enemyImg, enemyDistance->Find("icon")->GetComponent<Image>()});
    EventMgr::ExecuteEvent(EnumName(EventEnum::Init));
    StartAnimation();
}

static void PutX(Ref<Transform> t, float x) { t->localPosition({x, t->localPosition().y, t->localPosition().z}); }

void HastervinLevelEnter::StartAnimation() {
    startAnim->object->SetActive(true);
    FixedFollowCamera::Ins()->SetTarget(enemy, 0, false);
    auto left = startAnim->Find("player"), right = startAnim->Find("enemy"), versus = startAnim->Find("VS");
    PutX(left, -AsideX);
    PutX(right, AsideX);
    versus->localScale(Vector3::zero);
    Tweens::LocalMoveX(left, 0, 0.2f);
    Tweens::LocalMoveX(right, 0, 0.2f);
    Tweens::ScaleTo(versus, 1, 0.2f).SetDelay(0.5f);
    Tweens::LocalMoveX(right, AsideX, 0.1f).SetDelay(2);
    Tweens::LocalMoveX(left, -AsideX, 0.1f).SetDelay(2).OnComplete([root = Ref(this)] {
        root->startAnim->object->SetActive(false);
        root->CallLater("GameStart", 0.5f);
    });
}

void HastervinLevelEnter::GameStart() {
    if (!gameFlag) return;
    ShowGuide();
    if (levelId > GuidedLevels) FirstTurn();
}

void HastervinLevelEnter::ShowGuide() {
    if (levelId > GuidedLevels) return;
    guidePanel->SetActive(true);
    guidePanel->GetComponentInChildren<Button>()->onClick.Add({this, &HastervinLevelEnter::OnGuideRead});
}

void HastervinLevelEnter::OnGuideRead() {
    Play(SoundType::Btn);
    guidePanel->SetActive(false);
    if (gameFlag) FirstTurn();
}

void HastervinLevelEnter::FirstTurn() {
    CallLater("DelayShowFinger", 0.15f);
    state = Turn::PLAYER;
    SetRoleTip();
    Look(player);
}

void HastervinLevelEnter::CloseFingerTip() {
    CancelCalls("DelayShowFinger");
    fingerTip->SetActive(false);
}

Ref<Transform> HastervinLevelEnter::InitWeapon(WeaponType type, Ref<Transform> parent) {
    auto weapon = Instantiate(weaponPrefabList[int(type)], parent)->transform;
    weapon->localEulerAngles({0, 0, weaponAngList[int(type)]});
    weapon->localPosition(weaponPosList[int(type)]);
    weapon->localScale(Vector3::one);
    return weapon;
}

// ---- turns ---------------------------------------------------------------------------------------------------------------------

void HastervinLevelEnter::AttackOver(Turn shooter) {
    if (!gameFlag) return;
    currTags.clear();
    const bool players = shooter == Turn::ENEMY;
    state = players ? Turn::PLAYER : Turn::ENEMY;
    Look(players ? player : enemy);
    if (!players) enemy->GetComponent<Enemy>()->EnemyAttack(false);
    SetRoleTip();
}

static void ShowMetres(Ref<Transform> marker, float distance) {
    marker->GetComponentInChildren<Text>(true)->text(Whole(std::abs(distance)) + HastervinEnter::MeterTip);
}

void HastervinLevelEnter::SetRoleTip() {
    const bool players = state == Turn::PLAYER;
    roleTips->GetComponentInChildren<Text>()->text(HastervinEnter::RoleTip + (players ? "1" : "2"));
    seqs.Kill();
    roleTips->localPosition({-BannerX, BannerY, 0});
    seqs = Tweens::Sequence()
               .Append(Tweens::LocalMoveX(roleTips, 0, 0.3f).SetEase(Ease::InCirc))
               .AppendInterval(1)
               .Append(Tweens::LocalMoveX(roleTips, BannerX, 0.1f).SetEase(Ease::OutCirc));

    playerDistance->object->SetActive(!players);
    enemyDistance->object->SetActive(players);
    ShowMetres(players ? enemyDistance : playerDistance, player->position().x - enemy->position().x);
}

void HastervinLevelEnter::HideDistances() {
    for (auto& marker : {playerDistance, enemyDistance}) marker->object->SetActive(false);
}

// Counts down while a weapon flies, and goes when that has passed its target.
void HastervinLevelEnter::SetShowDistance(float cameraX) {
    if (state != Turn::WEAPON) return;
    auto Count = [&](Ref<Transform> marker, float left) {
        if (!marker->object->activeSelf()) return;
        if (left < 0) marker->object->SetActive(false);
        else ShowMetres(marker, left);
    };
    Count(playerDistance, cameraX - player->position().x);
    Count(enemyDistance, enemy->position().x - cameraX);
}

// ---- hits ----------------------------------------------------------------------------------------------------------------------

void HastervinLevelEnter::SetBowTarget(bool isPlayer, const std::string& tag) {
    if (HasNewTarget()) return;
    currTags = tag;
    EventMgr::ExecuteEvent(EnumName(isPlayer ? EventEnum::ColliderPlayer : EventEnum::ColliderEnemy), {tag, WeaponType::Bow});
}

void HastervinLevelEnter::SetBlood(const std::string& tag, WeaponType weapon, TriggerType hit, bool blast) {
    if (lastTrans) return;
    const bool head = tag == HitHead;
    const float factor = (head && !blast ? GameData::headMul : GameData::otherMul) * (weapon == WeaponType::Javelin ? GameData::javelinMul
                                                                                      : weapon == WeaponType::Bow   ? GameData::bowMul
                                                                                                                    : GameData::bombMul);
    if (head) ColliderHead();
    if (hit == TriggerType::Enemy) Hurt(enemyHp, enemyMaxHp, factor * playerAtk, enemyHpImg, enemy);
    if (hit == TriggerType::Player) Hurt(playerHp, playerMaxHp, factor * enemyAtk, playerHpImg, player);
    HideDistances();
}

void HastervinLevelEnter::Hurt(float& hp, float maxHp, float damage, Ref<Image> bar, Ref<Transform> role) {
    hp = std::max(hp - damage, 0.f);
    LogInfo(Format("{}: -{}, {}", role->name(), damage, hp));
    TextTip(bar->transform->position(), "-" + Whole(damage));
    ShowHealth(bar, hp, maxHp);
    if (hp <= 0) {
        successFlag = role == enemy;
        lastTrans = role;
    }
}

// Costs whoever stands near some health. Nobody falls, so who has lost the last of it is out at once.
void HastervinLevelEnter::BombForce(Vector3 position, TriggerType) {
    auto Blast = [&](Ref<Transform> role, TriggerType side) {
        if (lastTrans || Vector3::Distance(role->position(), position) >= bombArea) return;
        SetBlood("", WeaponType::Bomb, side, true);
        if (!lastTrans) return;
        BombOver = true;
        GetLastTransform();
        role->GetComponent<Fighter>()->LastAnimation();
    };
    Blast(player, TriggerType::Player);
    Blast(enemy, TriggerType::Enemy);
}

void HastervinLevelEnter::JudgeMiss(Turn shooter, Ref<Transform> weapon) {
    auto target = shooter == Turn::ENEMY ? player : enemy;
    const bool near = Vector3::Distance(target->position(), weapon->position()) < missDistance;
    target->GetComponent<Fighter>()->Miss(near);
}

void HastervinLevelEnter::ColliderHead() {
    headTips->object->SetActive(true);
    headSeq.Kill();
    headTips->localPosition({0, HeadTipY, 0});
    headSeq = Tweens::Sequence()
                  .Append(Tweens::LocalMoveY(headTips, 0, 0.5f))
                  .AppendInterval(1)
                  .Append(Tweens::LocalMoveY(headTips, HeadTipY, 0.2f))
                  .OnComplete([banner = headTips->object] { banner->SetActive(false); });
}

// Three arrows may hit at once: each further number stands below the ones before.
void HastervinLevelEnter::TextTip(Vector3 position, const std::string& text) {
    auto tip = Instantiate(textTipPrefab, tempCanvas)->transform;
    tip->localScale(Vector3::one);
    tip->position(position + Vector3(0, float(Random::Range(-5, 5)), 0));
    tip->localPosition(tip->localPosition() + Vector3::down * (TipHeight * float(tips_++)));
    tip->GetComponentInChildren<Text>()->text(text);
    Tweens::LocalMoveY(tip, tip->localPosition().y + 30, 1).OnComplete([tip, root = Ref(this)] {
        Destroy(tip->object);
        --root->tips_;
    });
}

void HastervinLevelEnter::TweenTo(float delay, Ref<Transform> at, const std::string& text) {
    Tweens::DelayedCall(delay, [root = Ref(this), at, text] { root->TextTip(at->position(), text); }).SetTarget(at);
}

void HastervinLevelEnter::GoundEffect(Vector3 position) {
    auto effect = Instantiate(groundEffect, levelParent);
    effect->transform->position({position.x, position.y, 0});
    auto clods = effect->transform->child(3)->GetComponent<ParticleSystem>();
    ParseColor(groundEffColor1[int(rodeType)], clods->startColor);
    ParseColor(groundEffColor2[int(rodeType)], clods->startColor2);
    effect->GetComponent<ParticleSystem>()->Play();
}

float HastervinLevelEnter::GetAngles() const { return Vector3::Angle(Vector3::up, enemy->position() - player->position() - Vector3::up); }

// ---- the end -------------------------------------------------------------------------------------------------------------------

Ref<Transform> HastervinLevelEnter::GetLastTransform() {
    if (!lastTrans) return {};
    Play(SoundType::FinishHim);
    lastMask->SetActive(true);
    lastTips->object->SetActive(true);
    lastTips->localScale(Vector3::zero);
    Tweens::ScaleTo(lastTips, 1, 0.3f).SetEase(Ease::InBounce, 3).OnComplete([banner = lastTips] {
        Tweens::ScaleTo(banner, 0, 0.1f).SetDelay(1);
    });
    CallLater("DelayNext", 2);
    return lastTrans;
}

void HastervinLevelEnter::DelayNext() {
    if (!std::exchange(lastAttack, true)) AttackOver(lastTrans == player ? Turn::PLAYER : Turn::ENEMY);
}

bool HastervinLevelEnter::IsLastAttack() {
    if (lastAttack && gameFlag) {
        Look(player);
        lastMask->SetActive(false);
        HideDistances();
        if (successFlag) {
            player->GetComponent<Player>()->LastAnimation(true);
            GameSuccess();
        } else GameFail();
    }
    return lastAttack;
}

void HastervinLevelEnter::GameSuccess() {
    if (!std::exchange(gameFlag, false)) return;
    kits::RunAction(btnNames, "WinIsSure");
    Play(SoundType::Win);
    winEffect->transform->position({player->position().x, player->position().y + 6, 0});
    winEffect->SetActive(true);
    CallLater("DelaySuccess", 2);
}

void HastervinLevelEnter::DelaySuccess() {
    LogInfo("游戏胜利");
    kits::RunAction(btnNames, "Finish");
}

void HastervinLevelEnter::GameFail() {
    if (!std::exchange(gameFlag, false)) return;
    const Vector3 at = player->position();
    auto carrier = failAnimtion->transform;
    carrier->object->SetActive(true);
    carrier->position({at.x - 2, at.y, 0});
    carrier->localScale(Vector3::one * 0.3f);
    failAnimtion->Play("zoulu_01", 0);
    Destroy(player->GetComponent<RigidBody2D>());
    Destroy(player->GetComponent<Collider2D>());
    Tweens::MoveX(carrier, at.x - 0.2f, 1.2f).SetDelay(0.3f).OnComplete({this, &HastervinLevelEnter::CarryOff});
}

void HastervinLevelEnter::CarryOff() {
    Tweens::ScaleTo(player, 0, 0.01f).SetDelay(0.35f);
    failAnimtion->transform->localScale(Vector3::one * 0.7f);
    failAnimtion->transform->position(player->position());
    failAnimtion->Play("heb_02", 1);
    CallLater("DelayFail", 2);
}

void HastervinLevelEnter::DelayFail() {
    Play(SoundType::YouLose);
    LogInfo("游戏失败");
    kits::RunAction(btnNames, "Fail");
}

void HastervinLevelEnter::GiveUp() {
    gameFlag = false;
    state = Turn::NONE;
}

// ---- the camera ----------------------------------------------------------------------------------------------------------------

void FixedFollowCamera::Awake() {
    WithIns::Awake();
    cameras = GetComponent<Camera>();
}

void FixedFollowCamera::Start() {
    FollowCamera::Start();
    offset = {0, 2, 0};
}

void FixedFollowCamera::SetTarget(Ref<Transform> to, float smooth, bool back) {
    target = to;
    smoothTime = smooth;
    backView = back;
}

Vector3 FixedFollowCamera::Aim() const {
    const Vector3 aim = FollowCamera::Aim();
    return {aim.x, Clamp(aim.y, posYArea.x, posYArea.y), aim.z};
}

void FixedFollowCamera::LateUpdate() {
    if (!target) return;
    if (backView) {
        float& view = cameras->fieldOfView;
        view = std::max(view - backSpeed, viewArea.x);
        backView = view > viewArea.x;
    }
    FollowCamera::LateUpdate();
    if (Root()) Root()->SetShowDistance(transform->position().x);
}

}
