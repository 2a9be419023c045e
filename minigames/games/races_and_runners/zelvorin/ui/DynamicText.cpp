#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"

DESCRIBE(ZelvorinEnter::ShowCutHpUI, engine::Component) {
    FIELDS(scoreNum)
    METHODS(ShowCutHp)
}
DESCRIBE(ZelvorinEnter::ShowComboUI, engine::Component) {
    FIELDS(numT)
    METHODS(ShowNum)
}
DESCRIBE(ZelvorinEnter::ShowInspireTipUI, engine::Component) {
    FIELDS(images)
    METHODS(ShowImage)
}
DESCRIBE(ZelvorinEnter::AddRankHint, engine::Component) {
    FIELDS(hintText)
    METHODS(ShowText)
}
DESCRIBE(ZelvorinEnter::DieTimer, engine::Component) { FIELDS(isHide, dieTime) }
DESCRIBE(ZelvorinEnter::ShowDynamicTextMgr, engine::Component) {
    FIELDS(cutHpPrefab, comboPrefab, InspireTipGo, hintTextGo, cutPowGo, rankHintGo)
    STATICS(Instance)
    METHODS(ShowCutHp, ShowCombo, ShowCoinEffect, ShowEatCoinEffect, ShowInspireTip, ShowHintText, ShowCutPowHint, ShowRankHint)
}
DESCRIBE(ZelvorinEnter::UIAnimItemInfo) { FIELDS(itemPrefab, num, radiusMin, radiusMax, endPositionGo) }
DESCRIBE(ZelvorinEnter::UIAnimItem, engine::Component) {}
DESCRIBE(ZelvorinEnter::IconBursts, engine::Component) {
    FIELDS(mianWindowInfo, killEnemyInfo, resultDlgInfo, getPowNumInfo, eatGoldInfo)
    METHODS(CreateGoldEffect, CreateGoldEffectFrom, ResultCreateGoldEffect, CreatePowNumEffect, CreateEatGoldEffect)
}
DESCRIBE(ZelvorinEnter::UIAnimPool, ZelvorinEnter::IconBursts) { STATICS(Instance) }
DESCRIBE(ZelvorinEnter::UIAnimaPool_2, ZelvorinEnter::IconBursts) { STATICS(Instance) }

namespace ZelvorinEnter {

void ShowInspireTipUI::ShowImage(int index) {
    for (int i = 0; i < images.count(); ++i) images[i]->object->SetActive(i == index - 1);
}

void DieTimer::Update() {
    if (_curTime >= dieTime) {
        isHide ? Hide() : Destroy(object);
        _curTime = 0;
    }
    _curTime += Time::frameTime();
}

Ref<SceneObject> ShowDynamicTextMgr::Add(Ref<SceneObject> prefab, Vector2 at, float scale) {
    auto added = Instantiate(prefab, transform);
    added->transform->localScale(Vector3::one * scale);
    As<RectTransform>(added->transform)->anchoredPosition(at);
    added->SetActive(true);
    return added;
}

void ShowDynamicTextMgr::ShowCutHp(int num, Ref<Transform> tf) {
    const Vector3 at = CanvasPoint(transform, tf->position());
    Add(cutHpPrefab, {at.x, at.y})->GetComponent<ShowCutHpUI>()->ShowCutHp(num);
}

void ShowDynamicTextMgr::ShowCombo(int num) {
    if (comboGo) Destroy(comboGo);
    comboGo = Add(comboPrefab, {200, 446});
    comboGo->GetComponent<ShowComboUI>()->ShowNum(num);
    ShowInspireTip(num);
}

void ShowDynamicTextMgr::ShowInspireTip(int count) {
    constexpr int Steps[] = {5, 10, 20, 40, 60, 100, 150};
    const auto* step = std::ranges::find(Steps, count);
    const int image = step != std::end(Steps) ? int(step - Steps) + 1 : count > 150 && count % 50 == 0 ? 8 : 0;
    if (!image) return;
    if (inspireTipGo) Destroy(inspireTipGo);
    inspireTipGo = Add(InspireTipGo, {240, 260});
    inspireTipGo->GetComponent<ShowInspireTipUI>()->ShowImage(image);
}

void ShowDynamicTextMgr::ShowCoinEffect(Ref<Transform> tf) {
    if (UIAnimaPool_2::Instance) UIAnimaPool_2::Instance->CreateGoldEffectFrom(CanvasPoint(transform, tf->position()));
}
void ShowDynamicTextMgr::ShowEatCoinEffect(Ref<Transform> tf) {
    if (UIAnimaPool_2::Instance) UIAnimaPool_2::Instance->CreateEatGoldEffect(CanvasPoint(transform, tf->position()));
}

void ShowHint(const std::string& text) {
    if (ShowDynamicTextMgr::Instance) ShowDynamicTextMgr::Instance->ShowHintText(text);
}

// Grows, rises, fades and is gone.
static void Rise(Ref<SceneObject> hint, float seconds, const Tween& fade) {
    Tweens::ScaleTo(hint->transform, Vector3::one, 0.2f);
    Tweens::Sequence()
        .Append(Tweens::AnchoredMoveY(As<RectTransform>(hint->transform), 150, seconds))
        .Append(fade)
        .AppendCallback([hint] { Destroy(hint); })
        .SetTarget(hint);
}
void ShowDynamicTextMgr::ShowHintText(const std::string& textStr) {
    auto hint = Add(hintTextGo, {}, 0);
    auto text = hint->GetComponentInChildren<Text>();
    text->text(textStr);
    Rise(hint, 0.5f, Tweens::FadeTo(text, 0, 0.3f));
}
void ShowDynamicTextMgr::ShowCutPowHint() {
    auto hint = Add(cutPowGo, {}, 0);
    Rise(hint, 0.8f, Tweens::FadeTo(hint->GetComponent<CanvasGroup>(), 0, 0.5f));
}

void ShowDynamicTextMgr::ShowRankHint(const std::string& str) {
    auto banner = Instantiate(rankHintGo, transform);
    banner->GetComponent<AddRankHint>()->ShowText(str);
    banner->SetActive(true);
}

void ShowDynamicTextMgr::Update() {
    if (Input::KeyDown(Key::J)) ShowCutHp(65, PlayerController::Instance->transform);
    if (Input::KeyDown(Key::K)) ShowCombo(5);
}

// ---- icons that fly to a counter -------------------------------------------------------------------------------------------------------

Vector3 IconBursts::StartOf(const UIAnimItemInfo& info) const {
    if (!info.itemPrefab) return {};
    const Vector2 at = As<RectTransform>(info.itemPrefab->transform)->anchoredPosition();
    return {at.x, at.y, 0};
}
void IconBursts::CreateGoldEffect() {
    Play(SoundType::GoldEffect);
    CreateEffect(mianWindowInfo, StartOf(mianWindowInfo));
}
void IconBursts::CreateGoldEffectFrom(Vector3 startPos) {
    Play(SoundType::ShootGold);
    CreateEffect(killEnemyInfo, startPos);
}
void IconBursts::ResultCreateGoldEffect(Vector3 startPos) {
    Play(SoundType::ShootGold);
    CreateEffect(resultDlgInfo, startPos);
}
void IconBursts::CreatePowNumEffect() {
    Play(SoundType::GoldEffect);
    CreateEffect(getPowNumInfo, StartOf(mianWindowInfo));
}
void IconBursts::CreateEatGoldEffect(Vector3 startPos) {
    Play(SoundType::EatGold);
    CreateEffect(eatGoldInfo, startPos);
}

// They spring out in a ring, the first one straight up, and then fly to the counter.
void IconBursts::CreateEffect(UIAnimItemInfo& info, Vector3 startPos) {
    if (!info.itemPrefab || !info.endPositionGo) return;
    const Ref<Transform> counter = info.endPositionGo->transform;
    const Vector3 end = transform->InverseTransformPoint(counter->position());
    for (int i = 0; i < info.num; ++i) {
        auto icon = info.storage.empty() ? Instantiate(info.itemPrefab, transform) : info.storage.Take(0);
        icon->SetActive(true);
        As<RectTransform>(icon->transform)->anchoredPosition({startPos.x, startPos.y});
        const float r = Random::Range(info.radiusMin, info.radiusMax), turn = 2 * Pi * float(i) / float(info.num);
        Tweens::LocalRotateTo(icon->transform, {0, 180, 0}, Random::Range(0.25f, 0.35f)).SetLoops(-1);
        const Vector3 ring(startPos.x + r * std::sin(turn), startPos.y + r * std::cos(turn), 0);
        Tweens::Sequence()
            .Append(Tweens::LocalMoveTo(icon->transform, ring, 0.33f))
            .Append(Tweens::LocalMoveTo(icon->transform, end, Random::Range(0.55f, 1.05f)).SetEase(Ease::InSine))
            .AppendCallback([self = Ref(this), &info, icon] { self->Landed(info, icon); })
            .SetTarget(this);
    }
}

void IconBursts::Landed(UIAnimItemInfo& info, Ref<SceneObject> icon) {
    if (!isScaleCoin && info.endPositionGo) {
        isScaleCoin = true;
        const auto counter = info.endPositionGo->transform;
        Tweens::Sequence()
            .Append(Tweens::ScaleTo(counter, Vector3::one * 1.5f, 0.1f))
            .Append(Tweens::ScaleTo(counter, Vector3::one, 0.1f))
            .AppendCallback([self = Ref(this)] { self->isScaleCoin = false; })
            .SetTarget(this);
    }
    Tweens::KillTarget(icon->transform);
    icon->SetActive(false);
    info.storage.Add(icon);
}

}
