#include "framework/ui/text/TypeWriter.h"

#include "engine/core/clock.h"
#include "framework/core/GameSchemeProxy.h"

#include <utf8.h>

using namespace engine;

DESCRIBE(UI::TypeWriter, Component) {
    FIELDS(text, langID, textSpeed, player, playTime, fadeTime, fadeLength)
    STATE(lastTime, deltaTime)
    METHODS(Play, Fade, SetTextAlpha, Player_started)
    METHOD(PlayWork, [](Ref<Self> self, std::string context) { return std::make_shared<Routine>(self->PlayWork(context)); })
    METHOD(FadeWork, [](Ref<Self> self, float time) { return std::make_shared<Routine>(self->FadeWork(time)); })
}
DESCRIBE(Dravo::UI::SubtitleData::Data) { FIELDS(start, end, text) }
DESCRIBE(Dravo::UI::SubtitleData, DataAsset) { FIELDS(font, fontSize, fontStyle, lang, data) }
DESCRIBE(Dravo::UI::SubtitlePlayer, Component) {
    FIELDS(text, offset, subtitle, fade, player)
    METHODS(Play, Stop, Player_started, Player_errorReceived)
    METHOD(PlayWork,
           [](Ref<Self> self, Ref<Dravo::UI::SubtitleData> subtitle) { return std::make_shared<Routine>(self->PlayWork(subtitle)); })
}
DESCRIBE(Dravo::UI::FlowText::EmoveStatus) { VALUES(left, right) }
DESCRIBE(Dravo::UI::FlowText, Component) {
    CONSTANTS(c_moveSpeed, _wait)
    STATE(_text, _parent, _tr, _status, _delaytTime, _flowAni)
    VIEWS(text)
    METHODS(UpdateStatus)
    METHOD(Flow, [](Ref<Self> self) { return std::make_shared<Routine>(self->Flow()); })
}

// ---- type writer ---------------------------------------------------------------------------------------------------------------

namespace UI {

void TypeWriter::Awake() {
    REPLACEABLE(Awake);
    if (player) player->started.Add(Callback<void(Ref<VideoPlayer>)>(this, &TypeWriter::Player_started));
}
void TypeWriter::OnDestroy() {
    REPLACEABLE(OnDestroy);
    if (player) player->started.Remove(Callback<void(Ref<VideoPlayer>)>(this, &TypeWriter::Player_started));
}
void TypeWriter::Player_started(Ref<VideoPlayer> source) {
    REPLACEABLE(Player_started, source);
    if (player && player->time() > fadeTime + fadeLength) return;  // going on after a pause: it has faded
    Play();
    Fade();
}
void TypeWriter::Update() {
    REPLACEABLE(Update);
    deltaTime = 0;  // a film that stands still types nothing
    if (!player || !player->isPlaying()) return;
    deltaTime = std::max(player->time() - lastTime, 0.);  // it may have begun anew
    lastTime = player->time();
}
void TypeWriter::SetTextAlpha(float alpha) {
    REPLACEABLE(SetTextAlpha, alpha);
    if (text) text->alpha(alpha);
}

// The film's start is told again after each pause: the text then begins anew, whole.
void TypeWriter::Play() {
    REPLACEABLE(Play);
    if (!text) return;
    std::string context = text->text();
    if (context == typed_) context = whole_;  // a reveal was cut short
    if (langID) context = Dravo::Common::GameSchemeProxy::Lang::Get(langID).value_or("");
    StopRoutine(typing_);
    typing_ = StartRoutine(PlayWork(context));
}
void TypeWriter::Fade() {
    REPLACEABLE(Fade);
    StopRoutine(fading_);
    fading_ = StartRoutine(FadeWork(fadeLength));
}

// The first letters with all of the text's markup: a tag without its end would be shown as text.
static std::string Begun(const std::string& text, const List<TextGlyph>& letters, int count) {
    if (count == letters.count()) return text;
    std::string out = text.substr(0, size_t(letters[count].index));
    for (int i = count; i < letters.count(); ++i) {
        auto at = text.begin() + letters[i].index;
        if (letters[i].quad.empty()) utf8::next(at, text.end());
        else at = std::find(at, text.end(), '>') + 1;
        out.append(at, i + 1 < letters.count() ? text.begin() + letters[i + 1].index : text.end());
    }
    return out;
}
Routine TypeWriter::PlayWork(std::string context) {
    REPLACEABLE_ROUTINE(PlayWork, context);
    whole_ = utf8::replace_invalid(context);
    text->text(typed_ = "");
    const auto letters = LayoutText(whole_, {.markup = text->richText()}).glyphs;
    double each = letters.empty() ? 0 : textSpeed / double(letters.size()), passed = 0;
    while (player && player->time() < playTime) co_await NextFrame();
    text->enabled(true);
    SetTextAlpha(1);
    for (int i = 1; i <= letters.count(); ++i, passed = 0) {
        while (!Time::Due(each, passed)) {
            co_await NextFrame();
            passed += deltaTime;
        }
        text->text(typed_ = Begun(whole_, letters, i));
    }
}
Routine TypeWriter::FadeWork(float time) {
    REPLACEABLE_ROUTINE(FadeWork, time);
    while (player && player->time() < fadeTime) co_await NextFrame();
    for (double passed = 0; passed < time; passed += deltaTime) {
        SetTextAlpha(float(1 - passed / time));
        co_await NextFrame();
    }
    if (text) text->enabled(false);
}

}

// ---- subtitles -----------------------------------------------------------------------------------------------------------------

namespace Dravo::UI {

void SubtitlePlayer::Awake() {
    REPLACEABLE(Awake);
    if (!player) return;
    player->started.Add(Callback<void(Ref<VideoPlayer>)>(this, &SubtitlePlayer::Player_started));
    player->errorReceived.Add(Callback<void(Ref<VideoPlayer>, std::string)>(this, &SubtitlePlayer::Player_errorReceived));
}
void SubtitlePlayer::OnDestroy() {
    REPLACEABLE(OnDestroy);
    if (!player) return;
    player->started.Remove(Callback<void(Ref<VideoPlayer>)>(this, &SubtitlePlayer::Player_started));
    player->errorReceived.Remove(Callback<void(Ref<VideoPlayer>, std::string)>(this, &SubtitlePlayer::Player_errorReceived));
}
void SubtitlePlayer::Player_started(Ref<VideoPlayer> source) {
    REPLACEABLE(Player_started, source);
    if (subtitle) Play(subtitle);  // none: a script's own lines go on
}
void SubtitlePlayer::Player_errorReceived(Ref<VideoPlayer> source, std::string message) {
    REPLACEABLE(Player_errorReceived, source, message);
    LogError(message);
}
void SubtitlePlayer::Play(Ref<SubtitleData> subtitle) {
    REPLACEABLE(Play, subtitle);
    StopAllRoutines();
    if (subtitle && text && player) StartRoutine(PlayWork(subtitle));
}
void SubtitlePlayer::Stop() {
    REPLACEABLE(Stop);
    StopAllRoutines();
    if (text) text->text("");
}

Routine SubtitlePlayer::PlayWork(Ref<SubtitleData> subtitle) {
    REPLACEABLE_ROUTINE(PlayWork, subtitle);
    if (subtitle->font) {
        text->font(subtitle->font);
        text->fontSize(float(subtitle->fontSize));
        text->fontStyle(subtitle->fontStyle);
    }
    int prev = int(player->time() * 1000), shown = -1;  // a film may go on in the middle of a line
    for (int i = 0; i < subtitle->data.count();) {
        auto& line = subtitle->data[i];
        int now = int(player->time() * 1000), s = offset + line.start, e = offset + line.end;
        if (now >= e) {  // over: the next one is looked at in the same frame
            text->text("");
            ++i;
            continue;
        }
        if (now >= s && shown != i) {
            text->text(line.text);
            shown = i;
        }
        if (prev < s || prev > e) text->alpha(0);
        else if (fade > 0 && prev <= s + fade) text->alpha(float(prev - s) / float(fade));
        else if (fade > 0 && prev >= e - fade) text->alpha(float(e - prev) / float(fade));
        else text->alpha(1);
        prev = now;
        co_await NextFrame();
    }
}

// ---- running text --------------------------------------------------------------------------------------------------------------

void FlowText::Awake() {
    REPLACEABLE(Awake);
    _tr = As<RectTransform>(transform);
    _parent = As<RectTransform>(transform->parent());
    _text = GetComponent<Text>();
}
void FlowText::OnEnable() {
    REPLACEABLE(OnEnable);
    Run();
}
void FlowText::OnDisable() {
    REPLACEABLE(OnDisable);
    StopRoutine(_flowAni);
    _flowAni = {};
}
void FlowText::Run() {
    if (!Running(_flowAni) && _tr && _parent) _flowAni = StartRoutine(Flow());
}
std::string FlowText::text() const {
    auto label = Label();
    return label ? label->text() : "";
}
void FlowText::text(const std::string& v) {
    REPLACEABLE(text, v);
    if (auto label = Label()) label->text(v);
    UpdateStatus();
    StopRoutine(_flowAni);
    if (activeAndEnabled()) Run();
}
void FlowText::UpdateStatus() {
    REPLACEABLE(UpdateStatus);
    if (!_tr || !_parent) return;
    Vector2 at = _tr->anchoredPosition();
    const float width = _tr->sizeDelta().x, room = _parent->sizeDelta().x;
    if (width > room) {
        if (!rest_) rest_ = at.x;
        _status = EmoveStatus::left;
        at.x = width * _tr->pivot().x - room * _tr->anchorMax().x;
    } else if (rest_) at.x = *std::exchange(rest_, {});
    else return;
    _tr->anchoredPosition(at);
}
Routine FlowText::Flow() {
    REPLACEABLE_ROUTINE(Flow);
    co_await EndOfFrame();  // by then a new text is measured
    UpdateStatus();
    co_await Seconds(_wait);
    while (activeAndEnabled() && _tr->sizeDelta().x > _parent->sizeDelta().x) {
        Vector2 at = _tr->anchoredPosition();
        float width = _tr->sizeDelta().x, room = _parent->sizeDelta().x;
        float leftEdge = at.x + room * _tr->anchorMax().x - width * _tr->pivot().x;
        bool leftwards = _status == EmoveStatus::left;
        if (_delaytTime > 0) {
            _delaytTime -= Time::frameTime();
        } else if (leftwards ? leftEdge + width <= room : leftEdge >= 0) {
            co_await Seconds(_wait);
            _status = leftwards ? EmoveStatus::right : EmoveStatus::left;
        } else {
            at.x += (leftwards ? -c_moveSpeed : c_moveSpeed) * Time::frameTime();
            _tr->anchoredPosition(at);
        }
        co_await NextFrame();
    }
}

}
