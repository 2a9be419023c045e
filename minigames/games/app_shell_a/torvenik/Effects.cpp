#include "minigames/games/app_shell_a/torvenik/Effects.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "minigames/games/app_shell_a/torvenik/PlayerControl.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"

DESCRIBE(TorvenikEnter::EfItem, shella::Pooled_BehaviorUnit) {
    FIELDS(yesTime, allTime, bloodLossItem, box, boxTime1, time1)
    STATE(bloodNum)
}
DESCRIBE(TorvenikEnter::EfPool, shella::BaseBehavior) {
    FIELDS(itemPrefab)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(TorvenikEnter::UIPoolItem, shella::Pooled_BehaviorUnit) {}
DESCRIBE(TorvenikEnter::UIPool, shella::BaseBehavior) {
    FIELDS(itemPrefab)
    STATICS(instance)
    METHODS(RestoreAll)
}

namespace TorvenikEnter {

// ---- one effect ------------------------------------------------------------------------------------------------------------------

void EfItem::Init(int slot, int _bloodNum, bool addBloodNum) {
    index = slot;
    bloodNum = _bloodNum;
    time = time2 = boxTime2 = 0;
    goTime = yesTime;
    outTimeBool = huishouBool = false;
    if (bloodLossItem && (slot == Ef::Damage || slot == Ef::Number)) {
        const auto& gain = DatasInfo::instance->colorList;
        const bool red = slot == Ef::Damage;
        bloodLossItem->color = addBloodNum ? gain[0] : red ? Color(1, 0, 0) : Color(1, 1, 1);
        endColor = addBloodNum ? gain[1] : red ? Color(1, 0, 0, 0.2f) : Color(1, 1, 1);
        bloodLossItem->text = Format("{}{}", addBloodNum ? "+" : "-", bloodNum);
        outTimeBool = true;
    }
    for (auto& burst : GetComponentsInChildren<ParticleSystem>()) burst->useUnscaledTime = true;  // its life counts frames, not game time
    if (box) box->enabled(true);
    if (slot == Ef::Blast) PlayerControl::instance->ReduceBloodVolume(PlayerControl::instance->bloodVolume);
}

void EfItem::Init2(int _count, double _num) {
    worth = _num / _count;
    huishouTime = Random::Range(7.f, 15.5f);
    endPoint = PlayerControl::instance->rayPoint->position();
    huishouBool = true;
}

void EfItem::OnUpdate() {
    if (huishouBool) {
        transform->position(Vector3::MoveTowards(transform->position(), endPoint, Time::frameTime() * huishouTime));
        if (Vector3::Distance(transform->position(), endPoint) <= 0.1f) {
            RunDlg::instance->AddTopMoneyNum(worth);
            huishouBool = false;
            return Destroy(object);
        }
    }
    if (goTime && ++time >= allTime) {
        goTime = false;
        return Destroy(object);
    }
    if (box && box->enabled() && ++boxTime2 >= boxTime1) box->enabled(false);
    if (outTimeBool && ++time2 >= time1) {
        outTimeBool = false;
        Tweens::ColorTo(bloodLossItem, endColor, 0.5f).OnComplete([item = object] { Destroy(item); });
    }
}

void EfItem::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != "Player") return;
    if (box) box->enabled(false);
    PlayerControl::instance->ReduceBloodVolume(float(bloodNum));
}

// ---- all of them -----------------------------------------------------------------------------------------------------------------

Ref<SceneObject> EfPool::CreateItem(int slot, Vector3 position, Ref<Transform> parent, int bloodNum, bool addBloodNum) {
    auto made = Make(slot, parent);
    const auto t = made->transform;
    t->localScale(Vector3::one);
    t->SetPlace(position, slot == Ef::Upright ? Quaternion::Euler(-180, 0, 0) : Quaternion::identity);
    if (slot == Ef::Hit || slot == Ef::Damage || slot == Ef::Number) t->localPosition({});
    if (slot == Ef::Hit) t->localRotation(Quaternion::Euler(0, 40, 0));
    if (slot == Ef::Hit2) {
        t->localPosition({0, 0, 0.85f});
        t->localRotation(Quaternion::Euler(-49, 370, -104));
    }
    made->GetComponent<EfItem>()->Init(slot, bloodNum, addBloodNum);
    return made;
}

// Coins that shrink as they burst out. With a callback they then fly to the hero, who gets the money.
void EfPool::Create(int slot, Vector3 position, int count, double num, Callback<void()> ac) {
    for (int i = 0; i < count; ++i) {
        const auto coin = CreateItem(slot, position)->GetComponent<EfItem>();
        if (slot != Ef::CoinBurst) continue;
        const auto t = coin->transform;
        t->localScale(Vector3::one * 1.8f);
        Tweens::ScaleTo(t, 0.f, 0.5f);
        const float seconds = Random::Range(0.25f, 0.35f), turn = float(Random::Range(-180, 180));
        Tweens::RotateTo(t, Vector3(0, turn, 0), seconds).SetLoops(-1);
        const float spread = Random::Range(0.8f, count > 29 ? 2.1f : 1.7f), angle = 2 * Pi * float(i) / float(count);
        const auto out = Tweens::MoveTo(t, position + Vector3(spread * std::sin(angle), 1, spread * std::cos(angle)), 0.4f).SetUnscaled();
        if (ac) out.OnComplete([coin, count, num] { coin->Init2(count, num); });
    }
}

void EfPool::CreateUI(int slot, Vector3 position, Ref<Transform> endPos, int count, double num, Callback<void()> ac) {
    for (int i = 0; i < count; ++i) {
        const auto coin = Make(slot, {});
        coin->GetComponent<EfItem>()->Init(slot, 0, false);
        const auto t = coin->transform;
        t->localScale(Vector3::one);
        t->localRotation(Quaternion::identity);
        t->localPosition(position);
        if (slot != Ef::Coin) continue;
        const bool many = count == 30;
        flight_.Send(
            t, i, count, endPos,
            {.ring = many ? Random::Range(1.f, 2.f) : Random::Range(0.5f, 1.2f), .size = many ? 2.f : 1.f, .shortest = many ? 0.6f : 0.55f},
            [share = num / count] {
                AppData::instance().moneyNum += share;
                AppData::instance().SaveData();
            },
            [coin, ac] {
                PlaySound(SoundId::Coin);
                if (ac) {
                    ac();
                    LogInfo("回调...");
                }
                Destroy(coin);
            });
    }
}

Ref<SceneObject> UIPool::CreateItem(int kind, Ref<Transform> parent) {
    auto made = Make(kind, parent);
    made->transform->localScale(Vector3::one);
    made->transform->localPosition({});
    made->transform->rotation(Quaternion::identity);
    return made;
}

}
