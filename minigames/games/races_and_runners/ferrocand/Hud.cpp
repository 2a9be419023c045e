#include "minigames/games/races_and_runners/ferrocand/Hud.h"
#include "engine/draw/camera.h"
#include "engine/math/random.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "minigames/games/races_and_runners/ferrocand/Drawline.h"
#include "minigames/games/races_and_runners/ferrocand/EndEffect.h"
#include "minigames/games/races_and_runners/ferrocand/FerrocandEnter.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/SoundManager.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"
#include "minigames/kits/small/Stroke.h"

using namespace engine;

DESCRIBE(Ferrocand::UIController, Component) { STATE(maxDistance, player, ai, end, SetIntrval) }
DESCRIBE(Ferrocand::UIDistance, Component) {
    STATE(CurLevel, NextLevel, Level, slider, ai)
    METHODS(SetLevelText, SetSliderPlayerPos, SetSliderAIPos, ReachEnd, HideAi)
}
DESCRIBE(Ferrocand::UIGuide, Component) {
    FIELDS(lang)
    STATE(hand, line, hint)
    CONSTANTS(LinePoints)
}
DESCRIBE(Ferrocand::CountDown, Component) {
    STATE(textTimer)
    STATICS(fSecond, canCount, firstdraw, CountOver)
    METHODS(Timer)
}
DESCRIBE(Ferrocand::UIPlayerInfo, Component) {
    FIELDS(playerAnimId, aiAnimId)
    STATE(uiController, isLead, PlayerEmojiAnim, AiEmojiAnim, AiIcon, AiName, Showtime)
    METHODS(Init, Onset, overtake, ShowEmoji, ReachEnd, BikeStop)
}

namespace Ferrocand {

// ---- how far they have come ----------------------------------------------------------------------------------------------------

void UIController::Awake() { Game()->uiController = Ref(this); }

void UIController::Measure() {
    player = Game()->changjcaozuo->Car;
    if (Game()->aicaozuo) ai = Game()->aicaozuo->Car;
    end = FerrocandLevelEnter::Ins()->parentObj->GetComponentInChildren<EndEffect>()->effect;
    maxDistance = std::fabs(player->position().z - end->position().z);
    Game()->plinfo->Init();
}
float UIController::Progress(Ref<Transform> body) const {
    return Clamp(maxDistance - (end->position().z - body->position().z), 0.f, maxDistance);
}

void UIController::Update() {
    if (!Game()->isgame) return;
    if (!player) Measure();
    auto bar = Game()->uidis;
    auto moods = Game()->plinfo;
    const bool arrived = player->position().z > end->position().z;
    if (arrived) bar->ReachEnd();
    bar->SetSliderPlayerPos(maxDistance, Progress(player));
    if (!ai) return;
    bar->SetSliderAIPos(Progress(ai));
    SetIntrval += Time::frameTime();
    const float ahead = player->position().z - ai->position().z;
    if (ahead != 0) {
        if (moods->isLead != (ahead > 0) && SetIntrval > 0.5f) {
            moods->overtake();
            SetIntrval = 0;
        }
        moods->isLead = ahead > 0;
    }
    if (arrived) moods->ReachEnd();
}

void UIDistance::Start() {
    Game()->uidis = Ref(this);
    auto text = [this](const char* name) { return transform->Find(name)->GetComponent<Text>(); };
    CurLevel = text("CurLevel");
    NextLevel = text("NextLevel");
    Level = text("Level");
    slider = transform->Find("Slider")->GetComponent<Slider>();
    ai = As<RectTransform>(slider->transform->child(2)->Find("Ai"));
    SetLevelText(Game()->leveNum);
    CallLater("HideAi", 1.5f);
}
void UIDistance::SetLevelText(int level) {
    CurLevel->text(Format("{}", level));
    NextLevel->text(Format("{}", level + 1));
    Level->text(Format("{}{}", Dravo::Common::GameSchemeProxy::Lang::Get(7706).value_or(""), level));
}
void UIDistance::SetSliderPlayerPos(float maxDistance, float playerDistance) {
    slider->maxValue(maxDistance);
    slider->value(playerDistance);
}
void UIDistance::SetSliderAIPos(float aiDistance) {
    const float part = slider->maxValue() > 0 ? aiDistance / slider->maxValue() : 0;
    ai->anchorMin({part, 0});
    ai->anchorMax({part, 1});
}
void UIDistance::ReachEnd() { slider->object->SetActive(false); }
void UIDistance::HideAi() {
    if (!Game()->aicaozuo) ai->object->SetActive(false);
}

// ---- the countdown -------------------------------------------------------------------------------------------------------------

float CountDown::fSecond = 3;
bool CountDown::canCount = false, CountDown::firstdraw = true, CountDown::CountOver = false;

void CountDown::Forget() {
    fSecond = 3;
    firstdraw = true;
    canCount = CountOver = false;
}
void CountDown::Start() {
    textTimer = GetComponent<Text>();
    Forget();
}
void CountDown::Write() { textTimer->text(Format("{}", int(fSecond) % 60)); }

void CountDown::Update() {
    if (!canCount || !std::exchange(firstdraw, false)) return;
    CallEvery("Timer", 1, 1);
    Write();
    Game()->changjcaozuo->FaDong();
    PlaySound(SoundType::Count, Ref(this));
}
void CountDown::Timer() {
    --fSecond;
    Write();
    if (fSecond > 0) return PlaySound(SoundType::Count, Ref(this));
    PlaySound(SoundType::CountOver, Ref(this));
    CancelCalls("Timer");
    if (!Game()->isgame) {
        Game()->StarGame();
        Game()->plinfo->Onset();
    }
    CountOver = true;
    Tweens::ScaleTo(textTimer->transform, 0, 0.5f);
}

// ---- the guide -----------------------------------------------------------------------------------------------------------------

const List<Vector3> UIGuide::LinePoints = {
    {-17, 210.5f},  {-55, 210.5f}, {-94, 201.5f},  {-135, 188},  {-169, 165},  {-196, 142.5f}, {-216, 102}, {-225, 59}, {-228, 22.5f},
    {-218.5f, -25}, {-198, -68},   {-175.5f, -95}, {-153, -127}, {-126, -152}, {-92, -175},    {-46, -191}, {-8, -195}, {49, -195},
    {96.5f, -186},  {144, -172},   {169, -141},    {194, -113},  {214, -75},   {228, -34},     {239, 38},   {232, 77},  {203, 115},
    {180, 152},     {146, 183},    {99, 210},      {53, 210},    {-10, 210},   {-15, 210}};

void UIGuide::Awake() {  // before the text looks itself up
    const bool first = Game()->leveNum == 1;
    if (first) LogInfo("WTFSSS??");
    if (lang) lang->ID = first ? 310180 : 310181;
}
void UIGuide::Start() {
    if (Game()->leveNum > 2) return object->SetActive(false);
    hand = As<RectTransform>(transform->Find("hand"));
    line = transform->Find("line")->GetComponent<LineRenderer>();
    hint = transform->Find("hint")->GetComponent<Text>();
    if (!lang) hint->text(Game()->leveNum == 1 ? FerrocandLevelEnter::guideHint_1 : FerrocandLevelEnter::guideHint_2);
    line->positions.clear();
    line->material()->color(Color(1, 1, 1, 0));
    hand->localPosition(LinePoints[0]);
    auto fades = [this](float alpha) {
        return std::pair(Tweens::FadeTo(hand->GetComponent<Image>(), alpha, 1), Tweens::FadeTo(line->material(), alpha, 1));
    };
    auto [handIn, lineIn] = fades(1);
    auto [handOut, lineOut] = fades(0);
    constexpr float way = 5, begin = 0.5f;
    seq = Tweens::Sequence();
    seq.Insert(0, handIn).Insert(0, lineIn);
    seq.Insert(begin, Tweens::PathTo(hand, LinePoints, way, {.local = true}).SetEase(Ease::Linear).OnUpdate({this, &UIGuide::Trace}));
    seq.Insert(begin + way, handOut).Insert(begin + way, lineOut);
    seq.AppendCallback([self = Ref(this)] { self->line->positions.clear(); }).AppendInterval(1);
    seq.SetLoops(-1).SetTarget(Ref(this));
}

void UIGuide::Trace() {
    const Vector3 p = hand->localPosition();
    if (line->positions.empty()) line->positions.Add(LinePoints[0]);
    if (Vector3::Distance(line->positions.Last(), p) > 3) line->positions.Add(p);
}
void UIGuide::Update() {
    if (!Drawline::ondraw || !kits::Draws() || !seq.active()) return;  // a tap or a dot is no wheel: the hand goes on showing one
    seq.Kill();
    Tweens::FadeTo(hint, 0, 1);
    Tweens::FadeTo(hand->GetComponent<Image>(), 0, 1);
    Tweens::FadeTo(line->material(), 0, 1);
}

// ---- over the riders -----------------------------------------------------------------------------------------------------------

static void PutOn(Ref<Transform> body, Ref<Transform> sign) {
    sign->SetParent(body);
    sign->localScale(Vector3::one);
    sign->localPosition({});
}
static bool Idle(Ref<Animator> bubble) { return bubble->CurrentState().IsName("empty"); }
static void Say(Ref<Animator> bubble, bool leads, int avoided) {
    int mood = Random::Range(1, 5);
    bubble->SetInteger("isLead", leads ? 1 : 2);
    bubble->SetInteger("MeMeID", mood == avoided ? mood + 1 : mood);
}

void UIPlayerInfo::Start() {
    uiController = Game()->uiController;
    Game()->plinfo = Ref(this);
}

void UIPlayerInfo::Onset() {
    auto scene = Game()->cjkongzhiqi;
    auto bubble = [&](Ref<Bike> bike) {
        auto mood = Instantiate(scene->emoji)->GetComponentInChildren<Animator>();
        PutOn(bike->Car, mood->transform->parent());
        return mood;
    };
    PlayerEmojiAnim = bubble(Game()->changjcaozuo);
    auto rival = Game()->aicaozuo;
    if (!rival) return;
    AiEmojiAnim = bubble(rival);
    AiName = Instantiate(scene->AiName)->GetComponentInChildren<TextMesh>();
    auto sign = AiName->transform->parent();
    AiIcon = sign->GetComponentInChildren<SpriteRenderer>();
    AiName->text = FerrocandLevelEnter::Getname();
    AiIcon->sprite = scene->icons[Random::Range(0, scene->icons.count() - 1)];
    PutOn(rival->Car, sign->parent());
    const float half =
        AiName->characterSize * float(AiName->fontSize) * AiName->transform->localScale().x * float(AiName->text.size()) * 0.5f;
    AiIcon->transform->localPosition({half * AiIcon->transform->localScale().x, 0, 0});
    sign->LookAt(Game()->changjcaozuo->Camera_player->position());  // Update has had its turn in this frame
}
void UIPlayerInfo::Init() {
    if (PlayerEmojiAnim) PutOn(Game()->changjcaozuo->Car, PlayerEmojiAnim->transform->parent());
    if (AiEmojiAnim) PutOn(Game()->aicaozuo->Car, AiEmojiAnim->transform->parent());
}

void UIPlayerInfo::Update() {
    auto bike = Game()->changjcaozuo;
    if (!bike || !AiEmojiAnim || !PlayerEmojiAnim) return;
    const Vector3 eye = bike->Camera_player->position();
    AiName->transform->parent()->LookAt(eye);
    for (auto& bubble : {PlayerEmojiAnim, AiEmojiAnim}) {
        bubble->transform->LookAt(eye);
        if (!Idle(bubble)) bubble->SetInteger("isLead", 0);  // said once
    }
    if (!bike->clear) return;
    const Vector3 place = bike->carrig->transform->position();
    if (Vector3::Distance(place, stands_) >= 0.1f) {  // who is stuck still shakes
        stands_ = place;
        Showtime = 0;
    } else if ((Showtime += Time::frameTime()) > 5) BikeStop();
}

void UIPlayerInfo::BikeStop() {
    if (Idle(PlayerEmojiAnim)) Say(PlayerEmojiAnim, isLead, playerAnimId);
}
void UIPlayerInfo::overtake() {
    isLead = !isLead;
    ShowEmoji();
}
void UIPlayerInfo::ShowEmoji() {
    if (PlayerEmojiAnim && AiEmojiAnim && Idle(PlayerEmojiAnim) && Idle(AiEmojiAnim)) Say(PlayerEmojiAnim, isLead, playerAnimId);
    if (AiEmojiAnim) Say(AiEmojiAnim, !isLead, aiAnimId);
}

}
