#include "framework/battle/hud/TalkingBubbles.h"
#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "engine/draw/camera.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/battle/cards/Card.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleActorManager.h"
#include "framework/battle/stage/BattleInput.h"
#include "framework/core/Routines.h"
#include "framework/ui/text/SpritePools.h"

DESCRIBE(Dravo::Battle::BattleTalkingBubbleStyle, engine::DataAsset) { FIELDS(scale, alpha) }
DESCRIBE(Dravo::Battle::BattleTalkingBubble, engine::Component) {
    FIELDS(maxWidth, style)
    STATE(manager, image, text)
    METHODS(Show, SetScale, DeterminSize)
    OVERLOAD(SetAlpha, void(float))
    OVERLOAD(SetAlpha, engine::Color(engine::Color, float))
    ROUTINES(Play)
}
DESCRIBE(Dravo::Battle::BattleStaticBubble, engine::Component) {
    FIELDS(bubbleId)
    STATE(manager, image, text)
    METHODS(Show)
}
DESCRIBE(Dravo::Battle::BattleTalkingBubbleCollection, engine::DataAsset) {
    FIELDS(bubbles, introductionBubbles, camps, skillDetail, CharImage, ShowDuring)
    STATE(temp)
    METHODS(OnEnable, SelectTalkingBubble, SelectIntroductionBubble, GetSkillDetailBubble, GetSpriteByCampID, GetCharImageByName)
}
DESCRIBE(Dravo::Battle::BattleTalkingBubbleManager, Dravo::Battle::BattleComponent) {
    using namespace Dravo::Battle;
    using Words = const std::string&;
    FIELDS(style, collection, staticBubbles, introductionBubble)
    STATE(dynamicBubbles, staticBubbleIndex, actorNode, ignoreClick, skillDetailBubble, player, bubbleGo)
    OVERLOAD(Show, void(Ref<Template>, Words, Vector3))
    OVERLOAD(Show, void(Ref<BattleActorNode>, Words))
    OVERLOAD(Show, void(Ref<Template>, SharedRef<BattleBubbleData>, Vector3, int, Words))
    OVERLOAD(Show, void(Ref<BattleActorNode>, int, Words))
    OVERLOAD(Show, void(const std::map<std::string, std::string>&))
    METHODS(ShowInLocalization, DestroyBattleIntroductionBubble, SetStaticBubbleActive, OnClick)
}

namespace Dravo::Battle {

// ---- a talking bubble ----------------------------------------------------------------------------------------------------------

void BattleTalkingBubble::Awake() {
    REPLACEABLE(Awake);
    manager = GetComponentInParent<BattleTalkingBubbleManager>();
    image = GetComponent<Image>();
    text = GetComponentInChildren<Text>();
}

void BattleTalkingBubble::Show(const std::string& t) {
    REPLACEABLE(Show, t);
    StartRoutine(Play(t));
}

Routine BattleTalkingBubble::Play(std::string content) {
    REPLACEABLE_ROUTINE(Play, content);
    manager->dynamicBubbles.Add(this);
    text->text(content);
    SetAlpha(0);
    co_await NextFrame();

    const Vector2 margins = text->rectTransform()->offsetMin() - text->rectTransform()->offsetMax();
    const Vector2 size = DeterminSize(content) + margins;
    const Rect least = image->sprite() ? image->sprite()->rect : Rect();
    image->rectTransform()->sizeDelta({std::max(size.x, least.width), std::max(size.y, least.height)});
    text->text(content);
    manager->KeepInSight(image->rectTransform(), image->rectTransform());

    const Vector3 snapshot = transform->localScale();
    const auto curves = manager->style;
    for (float t = 0; t < std::max(curves->scale.length(), curves->alpha.length());) {
        SetScale(curves->scale.Evaluate(t), snapshot);
        SetAlpha(curves->alpha.Evaluate(t));
        t += Time::frameTime();
        co_await NextFrame();
    }
    manager->dynamicBubbles.Remove(this);
    Destroy(object);
}

void BattleTalkingBubble::SetAlpha(float alpha) {
    REPLACEABLE(SetAlpha, alpha);
    if (image) image->color(SetAlpha(image->color(), alpha));
    if (text) text->color(SetAlpha(text->color(), alpha));
}
Color BattleTalkingBubble::SetAlpha(Color color, float alpha) {
    REPLACEABLE_STATIC(SetAlpha, color, alpha);
    return {color.r, color.g, color.b, alpha};
}
void BattleTalkingBubble::SetScale(float scale, Vector3 snapshot) {
    REPLACEABLE(SetScale, scale, snapshot);
    transform->localScale(snapshot * scale);
}

Vector2 BattleTalkingBubble::DeterminSize(const std::string& content) {
    REPLACEABLE(DeterminSize, content);
    text->text("");
    const float height = text->preferredHeight();
    const auto font = text->font() ? text->font() : Font::Default();
    float run = 0, widest = 0, breaks = 0;
    for (const char16_t letter : ToUtf16(content)) {
        if (letter == '\n') {
            ++breaks;
            run = 0;
        }
        if (!font->HasCharacter(letter)) continue;
        const float advance = font->Measure(letter, text->fontSize(), text->fontStyle()).advance;
        if (run + advance > maxWidth) {
            ++breaks;
            widest = maxWidth;
            run = advance;
        }  // twice on its new line: a little room for words that move down whole
        run += advance;
        widest = std::max(widest, run);
    }
    return {std::min(widest, maxWidth), height * (breaks + 1) + text->lineSpacing() * breaks};
}

// ---- a static one --------------------------------------------------------------------------------------------------------------

void BattleStaticBubble::Awake() {
    REPLACEABLE(Awake);
    manager = GetComponentInParent<BattleTalkingBubbleManager>();
    image = GetComponent<Image>();
    text = GetComponentInChildren<Text>();
}

void BattleStaticBubble::Show(const std::optional<std::string>& t) {
    REPLACEABLE(Show, t);
    object->SetActive(t.has_value());  // first: one that the stage has hidden finds its text only now
    if (t) {
        speaks = true;
        text->text(*t);
    }
}

// ---- the collection ------------------------------------------------------------------------------------------------------------

void BattleTalkingBubbleCollection::OnEnable() {
    REPLACEABLE(OnEnable);
    temp.clear();
}

Ref<BattleTalkingBubble> BattleTalkingBubbleCollection::SelectTalkingBubble(BubbleStyle styleFlag, SharedRef<BattleRandom> random) {
    REPLACEABLE(SelectTalkingBubble, styleFlag, random);
    temp.clear();
    for (auto& bubble : bubbles)
        if (int(bubble->style) & int(styleFlag)) temp.Add(bubble);
    return temp.empty() ? nullptr : temp[random ? random->Range(0, temp.count()) : 0];
}

Ref<BattleIntroductionBubble> BattleTalkingBubbleCollection::SelectIntroductionBubble(BubbleStyle styleFlag) {
    REPLACEABLE(SelectIntroductionBubble, styleFlag);
    for (auto& bubble : introductionBubbles)
        if (int(bubble->style) & int(styleFlag)) return bubble;
    return nullptr;
}

Ref<BattleSkillDetailBubble> BattleTalkingBubbleCollection::GetSkillDetailBubble() {
    REPLACEABLE(GetSkillDetailBubble);
    return skillDetail;
}

Ref<Sprite> BattleTalkingBubbleCollection::GetSpriteByCampID(int campID) {
    REPLACEABLE(GetSpriteByCampID, campID);
    return campID >= 1 && campID <= camps.count() ? camps[campID - 1] : nullptr;
}

Ref<Sprite> BattleTalkingBubbleCollection::GetCharImageByName(const std::string& picture) {
    REPLACEABLE(GetCharImageByName, picture);
    LogInfo("获取角色图片：" + picture);
    return CharImage ? CharImage->GetSpriteByName(picture) : nullptr;
}

// ---- the manager: the battle's course ------------------------------------------------------------------------------------------

void BattleTalkingBubbleManager::Awake() {
    REPLACEABLE(Awake);
    BattleComponent::Awake();
    ShareScaler();
    for (auto& bubble : staticBubbles) {
        const auto parts = Split(bubble->name(), "_");
        const auto slot = parts.count() == 2 ? ToInteger(parts[1]) : std::nullopt;
        if (!slot) continue;
        const auto& nodes = hub->actorManager->nodeList;
        if (*slot >= 0 && *slot < nodes.count() && nodes[*slot]) staticBubbleIndex[nodes[*slot]].Add(bubble);
        else LogError(Format("the stage has no slot for the bubble \"{}\"", bubble->name()));
    }
}

void BattleTalkingBubbleManager::Start() {
    REPLACEABLE(Start);
    if (hub && hub->input) hub->input->RegisterOnClickHandler({this, &BattleTalkingBubbleManager::OnClick});
}

void BattleTalkingBubbleManager::LayoutLoaded() {
    REPLACEABLE(LayoutLoaded);
    for (auto& bubble : List(staticBubbles)) {
        std::optional<std::string> words;
        if (const auto ask = BattleEvent::OnRequireBubbleText) Guarded("OnRequireBubbleText", [&] { words = ask(bubble->bubbleId); });
        bubble->Show(words);
        bubble->speaks = words.has_value();
    }
}

void BattleTalkingBubbleManager::InitializeAfterLoad() {
    REPLACEABLE(InitializeAfterLoad);
    for (auto& [node, bubbles] : std::map(staticBubbleIndex))
        for (auto& bubble : bubbles)
            if (!node->card) bubble->Show({});
}

void BattleTalkingBubbleManager::Reset() {
    REPLACEABLE(Reset);
    EndTalk();
    DestroyBattleIntroductionBubble();
    for (auto& bubble : List(staticBubbles))
        if (bubble->speaks) bubble->object->SetActive(true);
    InitializeAfterLoad();  // empty slots stay silent
}

void BattleTalkingBubbleManager::EndTalk() {
    for (auto& bubble : std::exchange(dynamicBubbles, {}))
        if (bubble) {
            bubble->StopAllRoutines();
            Destroy(bubble->object);
        }
    for (auto& panel : GetComponentsInChildren<BattleSkillDetailBubble>(true)) panel->UnloadObject();
}

// What is hidden can't end by itself.
void BattleTalkingBubbleManager::OnDisable() { EndTalk(); }

void BattleTalkingBubbleManager::Clear() {
    REPLACEABLE(Clear);
    EndTalk();
    DestroyBattleIntroductionBubble();
}

void BattleTalkingBubbleManager::NotifyDead(Ref<Role> role) {
    REPLACEABLE(NotifyDead, role);
    CloseIntroductionOf(role);
    if (role && player && role->node) SetStaticBubbleActive(role->node, false);
}
void BattleTalkingBubbleManager::NotifyBattleBegin() {
    REPLACEABLE(NotifyBattleBegin);
    ignoreClick = false;
}
void BattleTalkingBubbleManager::NotifyBattleEnd() {
    REPLACEABLE(NotifyBattleEnd);
    ignoreClick = true;
    DestroyBattleIntroductionBubble();  // no tap can close it any more
}

void BattleTalkingBubbleManager::SetStaticBubbleActive(Ref<BattleActorNode> node, bool active) {
    REPLACEABLE(SetStaticBubbleActive, node, active);
    if (!staticBubbleIndex.contains(node)) return;
    for (auto& bubble : List(staticBubbleIndex[node])) bubble->object->SetActive(active);
}

// ---- the manager: showing ------------------------------------------------------------------------------------------------------

Ref<RectTransform> BattleTalkingBubbleManager::InstantiateUI(Ref<Template> original) {
    REPLACEABLE(InstantiateUI, original);
    const auto made = Instantiate(original, transform)->transform;
    made->localScale(Vector3::one);
    return As<RectTransform>(made);
}

void BattleTalkingBubbleManager::Place(const Ref<SceneObject>& bubble, Vector3 world) {
    const auto box = As<RectTransform>(bubble->transform);
    box->localScale(Vector3::one);
    box->localRotation({});  // the pool has kept its place in the world
    box->localPosition({box->localPosition().x, box->localPosition().y, 0});
    if (auto place = ShownAt(world, transform, hub->battleCamera)) box->anchoredPosition(*place);
}

void BattleTalkingBubbleManager::Show(Ref<Template> original, const std::string& text, Vector3 pos) {
    REPLACEABLE(Show, original, text, pos);
    if (!original || text.empty() || !object->active()) return;
    const auto bubble = Instantiate(original, transform)->GetComponent<BattleTalkingBubble>();
    bubble->manager = this;
    Place(bubble->object, pos);
    bubble->Show(text);
}

void BattleTalkingBubbleManager::Show(Ref<BattleActorNode> node, const std::string& text) {
    REPLACEABLE(Show, node, text);
    if (!collection || !node || !node->card) return;
    if (const auto fitting = collection->SelectTalkingBubble(node->bubbleStyle, hub->player->random))
        Show(fitting->object, text, node->card->GetAnchorPoint(transform));
}

Ref<BattleIntroductionBubble> BattleTalkingBubbleManager::OpenIntroduction() const {
    return bubbleGo && bubbleGo->gameObject ? bubbleGo->gameObject->GetComponent<BattleIntroductionBubble>() : nullptr;
}

void BattleTalkingBubbleManager::Show(Ref<Template> original, SharedRef<BattleBubbleData> data, Vector3 pos, int state,
                                      const std::string& tipStr) {
    REPLACEABLE(Show, original, data, pos, state, tipStr);
    DestroyBattleIntroductionBubble();
    bubbleGo = Base::GameObjectPool::GetPrefabPoolGameObject(original, PoolType::IntroductionBubble, transform, false);
    const auto bubble = OpenIntroduction();
    if (!bubble) return;
    bubble->manager = this;
    Place(bubble->object, pos);
    bubble->SetData(data, BattleIntroductionBubble::BubbleState(state), tipStr);
    KeepInSight(As<RectTransform>(bubble->transform), bubble->bubbleFrame);
}

// Its actor may stand near the screen's edge, or beyond it.
void BattleTalkingBubbleManager::KeepInSight(const Ref<RectTransform>& bubble, const Ref<RectTransform>& frame) {
    const auto canvas = As<RectTransform>(transform);
    if (!canvas) return;
    List<Vector3> corners;
    frame->WorldCorners(corners);
    const Vector2 low = transform->InverseTransformPoint(corners[0]), high = transform->InverseTransformPoint(corners[2]);
    const Rect seen = canvas->rect();
    auto shift = [](float before, float beyond) { return std::max(before, 0.f) - std::max(beyond, 0.f); };
    bubble->anchoredPosition(bubble->anchoredPosition() +
                             Vector2(shift(seen.x - low.x, high.x - seen.xMax()), shift(seen.y - low.y, high.y - seen.yMax())));
}

void BattleTalkingBubbleManager::Show(Ref<BattleActorNode> node, int state, const std::string& tipStr) {
    REPLACEABLE(Show, node, state, tipStr);
    if (!node || !node->role || node->role->IsDead()) return DestroyBattleIntroductionBubble();
    if (node == actorNode) {
        if (const auto bubble = OpenIntroduction()) bubble->SwitchState();
    } else if (collection && node->card && node->role->bubbleData->valid) {
        const auto fitting = collection->SelectIntroductionBubble(node->bubbleStyle);
        if (!fitting) return;
        Show(fitting->object, node->role->bubbleData, node->card->GetAnchorPoint(transform), state, tipStr);
        actorNode = node;
    }
}

void BattleTalkingBubbleManager::ShowInLocalization(Ref<BattleActorNode> node, int state, const std::string& tipStr) {
    REPLACEABLE(ShowInLocalization, node, state, tipStr);
    Show(node, state, tipStr);
}

void BattleTalkingBubbleManager::DestroyBattleIntroductionBubble() {
    REPLACEABLE(DestroyBattleIntroductionBubble);
    if (const auto bubble = OpenIntroduction()) bubble->Reset();
    if (bubbleGo) Base::GameObjectPool::ReleasePrefabPoolGameObject(PoolType::IntroductionBubble, std::exchange(bubbleGo, nullptr));
    actorNode = nullptr;
}

void BattleTalkingBubbleManager::CloseIntroductionOf(const Ref<Role>& role) {
    if (role && role->node && role->node == actorNode) DestroyBattleIntroductionBubble();
}

bool BattleTalkingBubbleManager::OnClick(Vector2 point) {
    REPLACEABLE(OnClick, point);
    if (ignoreClick) return false;
    const Vector3 world = hub->battleCamera->ScreenToWorldPoint({point.x, point.y, hub->battleCamera->nearClipPlane});
    const auto node = hub->actorManager->GetNodeAtPosition({world.x, world.y});
    if (node) Show(node, int(BattleIntroductionBubble::BubbleState::STATE_INTRADUCTION), "");
    else DestroyBattleIntroductionBubble();
    return bool(node);
}

void BattleTalkingBubbleManager::Show(const std::map<std::string, std::string>& strArr) {
    REPLACEABLE(Show, strArr);
    if (!object->active()) return;  // it ends when it is hidden
    const auto panel = skillDetailBubble =
        InstantiateUI(collection->GetSkillDetailBubble()->object)->GetComponent<BattleSkillDetailBubble>();
    panel->manager = this;
    if (!strArr.contains("image")) return;
    const auto picture = collection->GetCharImageByName(strArr.at("image"));
    if (!picture) {
        LogError("获取图片失败，name=" + strArr.at("image"));
        return panel->UnloadObject();  // or it would stand there empty
    }
    LogInfo(picture->name());
    panel->Show(strArr, picture);
}

}
