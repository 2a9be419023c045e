/*
 * Plays the battle, from the boss's arrival to the reported result. Landing leads to CanAttack,
 * and from then on a held button throws a volley every ten frames; a volley sends models through
 * the air, takes life from the boss and lowers the button's supply, all in one call. The first
 * attack starts the boss's walk, at whose end everything left is thrown. Death and the end of the
 * walk both lead to OnGameDetermind, and Report follows 60 frames later. The flags of Monster
 * carry the state between these delayed calls.
 */
#include "minigames/games/casual/tqmossivar/Monster.h"
#include "engine/animation/tween.h"
#include "minigames/games/casual/tqmossivar/BlackHole.h"
#include "minigames/games/casual/tqmossivar/Canvasmanager.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"
#include "minigames/games/casual/tqmossivar/TQMossivarEnter.h"

using namespace engine;

DESCRIBE(TQMossivar::Monster, Component) {
    FIELDS(monsterSkinList, bossSkin, musicList)
    STATE(_Monster, fMaxlife, fCurrentlife, nweaponcount, batk, bossmove, ftime, bossdead, btemp, bonhurt, fhurtime, bnoweapon, bwinlose,
          bfinish, ndelaytime)
    METHODS(StageChange, CanAttack, MonsterLifeBar, NoWeaponGo, BossBtn, BossCtn, OnGameDetermind, CameraDown)
}
DESCRIBE(TQMossivar::WeaponAtk, Component) {
    STATE(bOndrag, ntime, nbullet, nmult, btemp, brunout, nlevel)
    METHODS(OnAtkBtnDown, OnAtkBtnUp, ThrowOut, AllOut, NumCount, AtkMultplying, AtkDamage)
}
DESCRIBE(TQMossivar::Throweapon, Component) { METHODS(ThrowBullet, RandomPath) }

namespace TQMossivar {

// ---- the boss --------------------------------------------------------------------------------------------------------------------

void Monster::Start() {
    const Levels level = LevelData::GetData();
    _Monster = transform->child(0);
    const Vector3 place = transform->localPosition();
    transform->localPosition({place.x, TheEdition().bossHeight, place.z});
    // With no skins listed the boss keeps the material it has.
    if (!monsterSkinList.empty()) bossSkin->sharedMaterial(monsterSkinList[level.Look(monsterSkinList.count())]);
    fMaxlife = fCurrentlife = float(level.nBossLife);
    nweaponcount = level.nWeaponCount;
    LogInfo(Format("关卡武器数量： {}", nweaponcount));
}

void Monster::Play(int music) {
    // An index past the end is silent, so a boss may come with fewer sounds.
    if (music >= musicList.count()) return;
    musicList[music]->volume = TheEdition().feffectVolume;
    musicList[music]->Play();
}

void Monster::StageChange() {
    auto& edition = TheEdition();
    // The figure's place is shifted by the hole's x and z, so the boss arrives relative to where
    // the hole stopped. It has to be placed before it is shown.
    const Vector3 hole = Game()->blackHole->transform->localPosition(), place = _Monster->position() + Vector3(hole.x, 0, hole.z);
    _Monster->position(place + Vector3(0, edition.bossDrop, 0));
    _Monster->object->SetActive(true);
    Tweens::LocalMoveX(_Monster, place.x, 0.25f).SetEase(Ease::InCubic).OnComplete([boss = Ref(this)] { boss->Play(3); });
    // Even without a drop this tween matters: its end calls Landed, so bossFall is also the wait
    // before the boss can be attacked.
    Tweens::LocalMoveY(_Monster, edition.bossDrop > 0 ? hole.y : place.y, edition.bossFall)
        .SetEase(Ease::InCubic)
        .OnComplete({this, &Monster::Landed});
}
void Monster::Landed() {
    _Monster->Find("Canvas")->object->SetActive(true);
    CallLater("CanAttack", 0.5f);
}

void Monster::MonsterLifeBar(float value, int count) {
    // Life stops at exactly 0, which makes the comparison below reliable: 20 left and 7 weapons of
    // 3 give 0, not −1.
    fCurrentlife = std::max(0.f, fCurrentlife - value * float(count));
    if (fCurrentlife == 0) {
        bossdead = true;
        kits::RunAction(TQMossivarLevelEnter::Ins()->btnNames, "WinIsSure");
    }
    // Life is taken at the throw, but the flinch waits 1.25 seconds, between the flash of the
    // strike at 1.1 and the end of the flight at 1.5. Hits that come while bonhurt is set add no
    // second flinch.
    if (!std::exchange(bonhurt, true)) CallLater("BossBtn", 1.25f);
    auto life = _Monster->child(3)->child(0)->child(0)->GetComponent<Image>();
    Tweens::FillTo(life, fCurrentlife / fMaxlife, 0.5f).SetDelay(0.5f).SetEase(Ease::Linear);
}
void Monster::BossBtn() {
    Show("Hurt");
    CallLater("BossCtn", 0.3f);
}
void Monster::BossCtn() { Show("Hurt", false); }

void Monster::NoWeaponGo() {
    // The call is delayed and may arrive after the result was reported; the boss must not set off
    // again then.
    if (!bfinish) bossmove = true;
}

void Monster::Update() {
    constexpr int Frames = 60;
    // Starts the walk for a player who has nothing left to throw. bnoweapon lets the wait begin
    // only once.
    if (!bossmove && nweaponcount < 1 && !std::exchange(bnoweapon, true)) CallLater("NoWeaponGo", TheEdition().emptyWait);
    if (bonhurt && ++fhurtime >= Frames) {
        fhurtime = 0;
        bonhurt = false;
    }
    if (bossmove) {
        Show("Move");
        // 0.1 a second, so the whole walk covers a distance of 1.
        _Monster->position(_Monster->position() + _Monster->forward() * (0.1f * Time::frameTime()));
        if ((ftime += Time::frameTime()) >= 10) {
            // Back to 0 so that this branch doesn't run again during the second before
            // OnGameDetermind stops the walk. The last weapons take their life at once, so a boss
            // they kill counts as dead in that decision.
            ftime = 0;
            for (auto& button : Game()->canvasmanager->AttackBtn->GetComponentsInChildren<WeaponAtk>(true)) button->AllOut();
            CallLater("OnGameDetermind", 1);
        }
    }
    if (bossdead && !std::exchange(btemp, true)) CallLater("OnGameDetermind", 1);
    if (bwinlose && ++ndelaytime >= Frames) Report();
}

// The boss's death and the end of its walk may both call.
void Monster::OnGameDetermind() {
    // Two flags are needed: bwinlose holds off a second call until the report, bfinish after it,
    // when bwinlose has been cleared.
    if (bfinish || std::exchange(bwinlose, true)) return;
    Game()->canvasmanager->HideWeapon();
    bossmove = false;
    if (bossdead) {
        Show("Dead");
        Tweens::MoveY(_Monster, 0.01f, 0.15f);
    } else {
        Show("Attack");
        Play(2);
        CallLater("CameraDown", 0.5f);
    }
}
void Monster::CameraDown() { Game()->cameraChange->ChangeCameraFailed(); }

void Monster::Report() {
    // Cleared first, as Update would otherwise report again on every later frame.
    bwinlose = false;
    bnoweapon = bfinish = true;
    SoundManager::Ins()->PlaySoundByType(bossdead ? SoundType::Win : SoundType::Lose);
    Play(bossdead ? 0 : 1);
    auto level = TQMossivarLevelEnter::Ins();
    bossdead ? level->GameSuccess() : level->GameFail();
}

// ---- the attack ------------------------------------------------------------------------------------------------------------------

void WeaponAtk::OnAtkBtnDown() {
    Game()->canvasmanager->HideBattleTips();
    // A used-up button can't be held, yet pressing it still sets the boss walking once it can be
    // attacked.
    bOndrag = !brunout;
    if (auto boss = Game()->monster; boss->batk) boss->bossmove = true;
}
void WeaponAtk::OnAtkBtnUp() {
    bOndrag = false;
    // The next press throws on its first frame instead of waiting out the rest of the ten.
    ntime = 0;
}

void WeaponAtk::Update() {
    auto boss = Game()->monster;
    if (!bOndrag || !boss->batk) return;
    boss->bossmove = true;  // also when the button was pressed too early
    // Throws on frames 0, 10, 20 and so on while held: six volleys a second at 60 frames. A volley
    // that empties the button also ends the hold.
    if (ntime == 0) ThrowOut();
    ntime = (ntime + 1) % 10;
}

int WeaponAtk::NumCount(const std::string& tag) {
    auto* kind = KindOf(tag);
    // The distance from the start of weaponKinds is the kind's index. A tag that isn't found
    // counts as the last kind.
    nlevel = kind ? int(kind - weaponKinds) : std::size(weaponKinds) - 1;
    return Game()->getScore->Count(weaponKinds[nlevel]);
}
int WeaponAtk::AtkMultplying(int count) {
    return count >= 200 ? 15 : count >= 100 ? 10 : count >= 50 ? 5 : count >= 25 ? 3 : count >= 10 ? 2 : 1;
}
int WeaponAtk::AtkDamage(int kind) { return kind >= 0 && kind < int(std::size(weaponKinds)) ? weaponKinds[kind].value : kind; }

void WeaponAtk::TakeSupply() {
    // Counted once, at the first throw. The size of a volley comes from the full supply and stays:
    // 57 weapons fly as eleven volleys of 5 and one of 2.
    if (std::exchange(btemp, true)) return;
    nbullet = NumCount(transform->parent()->object->tag);
    nmult = AtkMultplying(nbullet);
}
void WeaponAtk::ThrowOut() {
    TakeSupply();
    Throw(std::min(nbullet, nmult));
}
void WeaponAtk::AllOut() {
    // Without this a used-up kind would be taken off nweaponcount twice.
    if (brunout) return;
    TakeSupply();
    Throw(nbullet);
}

// Needs TakeSupply first, which sets nlevel and nbullet. A count of 0 is allowed: nothing flies,
// but the kind is still marked as used up.
void WeaponAtk::Throw(int count) {
    Game()->throweapon->ThrowBullet(nlevel, count);
    Game()->monster->MonsterLifeBar(float(AtkDamage(nlevel)), count);
    ShowCount(nbullet -= count);
}

// An empty kind is used up.
void WeaponAtk::ShowCount(int count) {
    // A zero shows as a blank until the supply has been counted, and as 0 afterwards.
    transform->child(0)->GetComponent<Text>()->text(count > 0 || btemp ? Format("{} ", count) : " ");
    if (count > 0) return;
    brunout = true;
    bOndrag = false;
    --Game()->monster->nweaponcount;
    transform->parent()->child(1)->object->SetActive(true);
}

float Throweapon::RandomPath() { return Random::Value() * (Random::Range(0, 10) % 2 ? 0.5f : -0.5f); }

// All that is left may be hundreds: no more than these are seen.
void Throweapon::ThrowBullet(int kind, int count) {
    constexpr int MostSeen = 40;
    auto hole = Game()->blackHole;
    const Vector3 from = hole->Rig()->position(), to = Game()->monster->_Monster->child(0)->position();
    const float way = std::fabs(to.z - from.z);
    auto holder = transform->child(kind);
    for (int i = std::min(count, MostSeen); i-- > 0;) {
        // Small scatter, at most 0.0625 sideways and 0.05 in height, so that the weapons of a
        // volley don't fly as one.
        const float aside = 0.125f * RandomPath(), height = to.y + RandomPath() / 10;
        auto weapon = Instantiate(holder->child(0)->object, holder)->transform;
        weapon->position(from);
        weapon->object->SetActive(true);
        Tweens::RotateTo(weapon, Vector3(90, 0, 0), 1.1f).OnComplete([weapon] {
            weapon->child(1)->object->SetActive(true);
            SoundManager::Ins()->PlaySoundByType(SoundType::Attack);
            for (int part : {0, 2}) weapon->child(part)->object->SetActive(false);
        });
        // Rises on the spot by a quarter of the height, then flies in and ends 0.3 short of the
        // boss, which is taken to stand at the greater z. From z 0 to a boss at 2 the points lie
        // at 0, 0, 0.5, 1.25 and 1.7.
        const List<Vector3> path = {from,
                                    {from.x, from.y + 0.25f * (to.y - from.y), from.z},
                                    {from.x + aside, height + 0.1f, to.z - 0.75f * way},
                                    {to.x + aside, height + 0.175f, to.z - 0.375f * way},
                                    {to.x + aside, height + 0.125f, to.z - 0.3f}};
        Tweens::PathTo(weapon, path, 1.5f, {.kind = PathKind::CatmullRom}).OnComplete([weapon] {
            // The turn serves as a delay that keeps the flash in view for another half second
            // before the copy is destroyed.
            Tweens::RotateTo(weapon, Vector3(), 0.5f).OnComplete([weapon] { Destroy(weapon->object); });
        });
    }
    // Gets the full count, not just the weapons that are seen.
    hole->ChangSize(count);
}

}
