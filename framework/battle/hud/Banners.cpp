#include "framework/battle/hud/Banners.h"
#include "engine/core/begins-anew.h"
#include "engine/core/clock.h"
#include "framework/battle/hud/TalkingBubbles.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/core/Routines.h"
#include "framework/ui/text/UIText.h"
#include "framework/util/UtilityTool.h"

DESCRIBE(Dravo::Battle::BattleIntroductionBubble::BubbleState) {
    VALUES(STATE_UNKNOWN, STATE_INTRADUCTION, STATE_TALKING, STATE_TIPS_CLICK)
}
DESCRIBE(Dravo::Battle::BattleIntroductionBubble::BubbleStarInfo) { FIELDS(langKey, color) }
DESCRIBE(Dravo::Battle::BattleIntroductionBubble, engine::Component) {
    FIELDS(style, defaultHeight)
    STATE(manager, bubbleFrame, textFrame1, info1, _info1, textFrame2, info2, _info2, camp, heroName, stars, words, tipsWord, superStar,
          starDesc, curState)
    STATICS(bubbleColor)
    METHODS(SetData, SetName, SetStar, SetCamp, SetIntroduction1, SetIntroduction2, SetWords, SetTipWords, onClick, Reset, Clamp1)
    OVERLOAD(SwitchState, void(Self::BubbleState))
    OVERLOAD(SwitchState, void())
    ROUTINES(DetermineFrameSize)
}
DESCRIBE(Dravo::Battle::BattleSkillDetailBubble, engine::Component) {
    FIELDS(CharImg, Name, SkillName, SkillDescription)
    STATE(manager)
    METHODS(Show, UnloadObject)
    ROUTINES(Play)
}
DESCRIBE(Dravo::Battle::SkillNameInfo) {
    FIELDS(casterID, name, imageStr, background, upColor, downColor, outlineColor, ui)
    METHODS(SetColor)
}
DESCRIBE(Dravo::Battle::BattleSkillName, engine::Component) {
    FIELDS(text_Name, img_Background, outline_Name, gradient_Name, bg_Alpha, StartRote, startPos, endPos, showDuring, moveCurve, alphaCurve)
    STATE(onFinished)
    METHODS(Init, Reset)
    ROUTINES(Play)
}

namespace Dravo::Battle {

// ---- an actor's introduction ---------------------------------------------------------------------------------------------------

std::map<std::string, Color> BattleIntroductionBubble::bubbleColor = {{"white", Color32(225, 223, 246)}, {"red", Color32(255, 100, 100)},
                                                                      {"yellow", Color32(255, 220, 44)}, {"purple", Color32(243, 141, 255)},
                                                                      {"blue", Color32(91, 180, 255)},   {"green", Color32(111, 238, 101)}};
static const BeginsAnew bubbleColors(BattleIntroductionBubble::bubbleColor);

BattleIntroductionBubble::BattleIntroductionBubble() {
    static constexpr std::pair<int, const char*> fromLevelOne[] = {
        {60110, "green"},  {60042, "blue"},   {60043, "blue"},  {60044, "purple"}, {60112, "purple"},
        {60045, "yellow"}, {60046, "yellow"}, {60047, "red"},   {60048, "red"},    {60049, "white"},
        {60055, "white"},  {60056, "white"},  {60057, "white"}, {60058, "white"},  {60059, "white"}};
    int level = 0;
    for (auto [langKey, color] : fromLevelOne) starDesc[++level] = {langKey, bubbleColor[color]};
}

void BattleIntroductionBubble::Awake() {
    REPLACEABLE(Awake);
    auto find = [&]<class T>(Ref<T>& part, std::string_view path) {
        const auto found = transform->Find(path);
        part = found ? found->GetComponent<T>() : nullptr;
        if (!part) throw Error(Format("an introduction bubble needs \"{}\"", path));
    };
    find(bubbleFrame, "BubbleFrame");
    find(textFrame1, "BubbleFrame/TextFrame1");
    find(info1, "BubbleFrame/TextFrame1/Text");
    find(_info1, "BubbleFrame/TextFrame1/Text/Text");
    find(textFrame2, "BubbleFrame/TextFrame2");
    find(info2, "BubbleFrame/TextFrame2/Text");
    find(_info2, "BubbleFrame/TextFrame2/Text/Text");
    find(camp, "BubbleFrame/Camp");
    find(stars, "BubbleFrame/Star");
    find(heroName, "BubbleFrame/Name");
    find(words, "BubbleFrame/Words");
    find(tipsWord, "BubbleFrame/TipsWord");
    find(superStar, "BubbleFrame/superStar");
    InitBubbleDefaultInfo();
}

void BattleIntroductionBubble::InitBubbleDefaultInfo() {
    REPLACEABLE(InitBubbleDefaultInfo);
    for (auto& frame : {bubbleFrame, textFrame1, textFrame2})
        defaultBubbleInfo.try_emplace(frame, frame->sizeDelta(), frame->localPosition());
}

void BattleIntroductionBubble::SetData(SharedRef<BattleBubbleData> data, BubbleState state, const std::string& tipStr) {
    REPLACEABLE(SetData, data, state, tipStr);
    SetName(data->heroName);
    SetStar(data->starLv);
    SetCamp(manager->collection->GetSpriteByCampID(data->campID));
    SetIntroduction1(data->info1);
    SetIntroduction2(data->info2);
    SetWords(data->words);
    SetTipWords(tipStr);
    SwitchState(state);
}

void BattleIntroductionBubble::SetName(const std::string& text) {
    REPLACEABLE(SetName, text);
    heroName->text(text);
}
void BattleIntroductionBubble::SetWords(const std::string& text) {
    REPLACEABLE(SetWords, text);
    words->text(text);
}
void BattleIntroductionBubble::SetTipWords(const std::string& text) {
    REPLACEABLE(SetTipWords, text);
    tipsWord->text(text);
}
void BattleIntroductionBubble::SetCamp(Ref<Sprite> sprite) {
    REPLACEABLE(SetCamp, sprite);
    camp->sprite(sprite);
}
void BattleIntroductionBubble::SetIntroduction1(const std::string& text) {
    REPLACEABLE(SetIntroduction1, text);
    for (auto& label : {_info1, info1}) Introduce(label, text);
}
void BattleIntroductionBubble::SetIntroduction2(const std::string& text) {
    REPLACEABLE(SetIntroduction2, text);
    for (auto& label : {_info2, info2}) Introduce(label, text);
}
void BattleIntroductionBubble::Introduce(const Ref<Text>& label, const std::string& text) {
    label->text(text);
    label->fontSize(float(manager->hub->player->fontSize));
}

void BattleIntroductionBubble::SetStar(int starLv) {
    REPLACEABLE(SetStar, starLv);
    if (!Base::UtilityTool::GetLanguage) return;
    const auto label = stars->GetComponent<Text>();
    if (starLv >= 1) label->color(starLv >= 2 && starLv <= 5 ? Color::blue : Color::black);
    label->text(starDesc.contains(starLv) ? Base::UtilityTool::GetLanguage(starDesc[starLv].langKey).value_or("") : "");
}

void BattleIntroductionBubble::SwitchState(BubbleState state) {
    REPLACEABLE(SwitchState, state);
    if (std::exchange(curState, state) == state || state < BubbleState::STATE_INTRADUCTION || state > BubbleState::STATE_TIPS_CLICK) return;
    const bool introducing = state == BubbleState::STATE_INTRADUCTION;
    for (auto& part : List<Ref<Component>>{textFrame1, info1, _info1, textFrame2, info2, _info2, camp, stars, heroName})
        part->object->SetActive(introducing);
    words->object->SetActive(state == BubbleState::STATE_TALKING);
    tipsWord->object->SetActive(state == BubbleState::STATE_TIPS_CLICK);
    if (introducing) StartRoutine(DetermineFrameSize(0));
    else superStar->object->SetActive(false);
}

void BattleIntroductionBubble::SwitchState() {
    REPLACEABLE(SwitchState);
    if (curState == BubbleState::STATE_INTRADUCTION) SwitchState(BubbleState::STATE_TALKING);
    else if (curState == BubbleState::STATE_TALKING) manager->DestroyBattleIntroductionBubble();
    else if (curState == BubbleState::STATE_TIPS_CLICK) SwitchState(BubbleState::STATE_INTRADUCTION);
}

void BattleIntroductionBubble::onClick() {
    REPLACEABLE(onClick);
    SwitchState();
}

Routine BattleIntroductionBubble::DetermineFrameSize(float wait) {
    REPLACEABLE_ROUTINE(DetermineFrameSize, wait);
    co_await NextFrame();
    Canvas::UpdateNow();  // routines come before the frame's layout
    auto excess = [&](const Ref<Text>& info) { return std::max(info->rectTransform()->sizeDelta().y - defaultHeight, 0.f); };
    if (excess(info1) <= 0 && excess(info2) <= 0) co_return;
    GrowFrames(excess(info1), excess(info2));
    manager->KeepInSight(As<RectTransform>(transform), bubbleFrame);
}

// By so much more than in the template.
void BattleIntroductionBubble::GrowFrames(float first, float second) {
    auto grow = [&](const Ref<RectTransform>& frame, float by) {
        if (defaultBubbleInfo.contains(frame)) frame->sizeDelta(defaultBubbleInfo[frame].sizeDelta + Vector2(0, by));
    };
    grow(bubbleFrame, first + second);
    grow(textFrame1, first);
    grow(textFrame2, second);
    const bool upwards = int(style) & (int(BubbleStyle::BottomLeft) | int(BubbleStyle::BottomRight));
    if (defaultBubbleInfo.contains(textFrame2))
        textFrame2->localPosition(defaultBubbleInfo[textFrame2].localPosition + Vector3::up * (upwards ? first : -first));
}

void BattleIntroductionBubble::Reset() {
    REPLACEABLE(Reset);
    StopAllRoutines();  // or its frames would grow in the pool
    GrowFrames(0, 0);
    manager = nullptr;
    curState = BubbleState::STATE_UNKNOWN;
}

float BattleIntroductionBubble::Clamp1(float value, float max) {
    REPLACEABLE_STATIC(Clamp1, value, max);
    return value / max;
}

// ---- a skill's panel -----------------------------------------------------------------------------------------------------------

void BattleSkillDetailBubble::Show(const std::map<std::string, std::string>& strArr, Ref<Sprite> sp) {
    REPLACEABLE(Show, strArr, sp);
    if (strArr.size() < 3 || !sp) {
        LogError(strArr.size() < 3 ? "技能详情文本信息缺失！" : "技能详情图片信息缺失！");
        return UnloadObject();
    }
    auto entry = [&](const char* key) { return strArr.contains(key) ? strArr.at(key) : ""; };
    Name->text(entry("name"));
    SkillName->text(entry("skill"));
    SkillDescription->text(entry("desc"));
    CharImg->sprite(sp);
    As<RectTransform>(transform)->offsetMin(OriginPos);
    StartRoutine(Play());
}

Routine BattleSkillDetailBubble::Play() {
    REPLACEABLE_ROUTINE(Play);
    constexpr float nearEnough = 0.01f, speed = 10;
    for (const auto box = As<RectTransform>(transform); - box->offsetMin().y > nearEnough; co_await NextFrame())
        box->offsetMin(Vector2::Lerp(box->offsetMin(), {}, Time::frameTime() * speed));
    for (float t = 0; t < manager->collection->ShowDuring; co_await NextFrame()) t += Time::frameTime();
    UnloadObject();
}

void BattleSkillDetailBubble::UnloadObject() {
    REPLACEABLE(UnloadObject);
    if (manager) manager->skillDetailBubble = nullptr;
    Destroy(object);
}

// ---- a skill's banner ----------------------------------------------------------------------------------------------------------

void SkillNameInfo::SetColor(const List<Color>& colors) {
    REPLACEABLE(SetColor, colors);
    if (colors.count() < 3) throw Error("a skill's name needs three colours: outline, top and bottom");
    outlineColor = colors[0];
    upColor = colors[1];
    downColor = colors[2];
}

void BattleSkillName::Init(SharedRef<SkillNameInfo> info, const OnFinishedCallback& callback) {
    REPLACEABLE(Init, info, callback);
    text_Name->text(info->name);
    img_Background->object->SetActive(bool(info->background));
    if (info->background) img_Background->sprite(info->background);
    outline_Name->effectColor(info->outlineColor);
    gradient_Name->TopColor(info->upColor);
    gradient_Name->BottomColor(info->downColor);
    transform->localPosition(startPos);
    transform->localEulerAngles(StartRote);
    onFinished = callback;
    casterID = info->casterID;
    StopAllRoutines();  // of the name before
    StartRoutine(Play());
}

Routine BattleSkillName::Play() {
    REPLACEABLE_ROUTINE(Play);
    for (float passed = 0; passed <= showDuring; co_await NextFrame()) {
        passed += Time::frameTime();
        const float share = showDuring > 0 ? passed / showDuring : 1;
        transform->localPosition(Vector3::Lerp(startPos, endPos, moveCurve.Evaluate(share)));
        bg_Alpha->alpha = Clamp01(alphaCurve.Evaluate(share));
    }
    onFinished.Try(casterID);
}

void BattleSkillName::Reset() {
    REPLACEABLE(Reset);
    text_Name->text("");
    bg_Alpha->alpha = 0;
    transform->localPosition(startPos);
    StopAllRoutines();
}

}
