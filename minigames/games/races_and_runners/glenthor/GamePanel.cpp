#include "minigames/games/races_and_runners/glenthor/GamePanel.h"
#include "engine/draw/screen.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/races_and_runners/glenthor/PlayerController.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Glenthor::GamePanel, Component) {
    FIELDS(canvas, green, tipsText, finger, speedUpFillImage, levelNum, greenPowerFill, redPowerFill, redBg, currentNumText, powerRect,
           tipText)
    STATE(playerController, currentNum, gameCamera, uisize, chaozhong)
    STATE(str1, str2, str3, str4, str5, str6, str7, str8, str9, str10, str11, str12)
    METHODS(InitLevel, FillProcess, ShowTipsText, CloseGuide, DoFontRectMove, PowerPanelChange, ShowSpeedupCountDown)
}

namespace Glenthor {

using TinyStaticData::TinyLang;
constexpr int FirstTextId = 28300001, LevelTextId = 7706, Overweight = 130, NearlyOverweight = 110;
constexpr float SmallestWeight = 25, LargestWeight = 40;  // its letters, as they fit

void GamePanel::Start() {
    const auto game = GlenthorManager::Instance();
    game->GlenthorStateEvent.Add({this, &GamePanel::CloseGuide});
    EventCenter::GetStickAction.Add({this, &GamePanel::DoFontRectMove});
    EventCenter::CurrentLengthBroadcast.Add({this, &GamePanel::PowerPanelChange});
    EventCenter::SpeedUpAction.Add({this, &GamePanel::ShowSpeedupCountDown});
    playerController = game->playerController;

    tipsText->text(str12);
    Tweens::ScaleTo(tipsText->transform, 1.1f, 1).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
    Tweens::AnchoredMoveX(finger->rectTransform(), 270, 2).SetRelative().SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
    const auto flash = [back = redBg](bool on) { return [=] { back->enabled(on); }; };
    flashAnimationSeq =
        Tweens::Sequence().AppendCallback(flash(false)).AppendInterval(0.2f).AppendCallback(flash(true)).AppendInterval(0.2f);
    flashAnimationSeq.SetLoops(-1).SetTarget(redBg);
    Around(speedUpFillImage)->object->SetActive(false);
    Tweens::ScaleTo(Around(tipText), 1.1f, 0.5f).SetLoops(-1, LoopKind::Yoyo);
    Around(tipText)->object->SetActive(false);
    if (const auto title = transform->Find("Title")) As<RectTransform>(title)->anchoredPosition({0, -80});
}

void GamePanel::OnDestroy() {
    if (const auto game = GlenthorManager::Instance()) game->GlenthorStateEvent.Remove({this, &GamePanel::CloseGuide});
    EventCenter::GetStickAction.Remove({this, &GamePanel::DoFontRectMove});
    EventCenter::CurrentLengthBroadcast.Remove({this, &GamePanel::PowerPanelChange});
    EventCenter::SpeedUpAction.Remove({this, &GamePanel::ShowSpeedupCountDown});
    flashAnimationSeq.Kill();
}

void GamePanel::InitLevel(int level, Ref<TextAsset> langtext) {
    ReadTexts(langtext);
    levelNum->text(Format("{}", level));
    FillProcess(0);
    currentNum = 20;
    PowerPanelChange(2);
    Show(powerRect, false);
    if (const auto word = transform->Find("Title/Level"))
        word->GetComponent<Text>()->text(Dravo::Common::GameSchemeProxy::Lang::Get(LevelTextId).value_or(""));
}

static std::string Unescaped(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool escaped = text[i] == '\\' && i + 1 < text.size();
        const char sign = text[i += escaped];
        plain += !escaped ? sign : sign == 'n' ? '\n' : sign == 't' ? '\t' : sign == 'r' ? '\r' : sign;
    }
    return plain;
}

// What the table lacks stays as it is.
void GamePanel::ReadTexts(Ref<TextAsset> table) {
    TinyLang::Init();
    TinyLang::ParserLangText(table->text);
    int id = FirstTextId;
    for (auto* text : {&str1, &str2, &str3, &str4, &str5, &str6, &str7, &str8, &str9, &str10, &str11, &chaozhong, &str12}) {
        const std::string found = Unescaped(TinyLang::Get(id++));
        LogInfo(found);
        if (!found.empty()) *text = found;
    }
}

void GamePanel::CloseGuide(Glenthor::GameState state) {
    if (state != GameState::Ready) Around(finger)->object->SetActive(false);
    Show(powerRect, state == GameState::Gaming);
}

void GamePanel::ShowTipsText(int type) {
    const auto box = Around(tipText)->object;
    box->SetActive(true);
    StopRoutine(hiding_);  // the last tip's end is not this one's
    hiding_ = M_Kit::NewDelay(this, 2, [box] { box->SetActive(false); });
    const std::string* tips[] = {&str1, &str2, &str3, &str4, &str5, &str6, &str7, &str8, &str9, &str10, &str11};
    if (type >= 1 && type <= 11) tipText->text(*tips[type - 1]);
}

void GamePanel::ShowSpeedupCountDown(float time) {
    const auto box = Around(speedUpFillImage)->object;
    box->SetActive(true);
    Tweens::KillTarget(speedUpFillImage);
    speedUpFillImage->fillAmount(1);
    Tweens::FillTo(speedUpFillImage, 0, time).SetEase(Ease::Linear).OnComplete([box] { box->SetActive(false); });
}

// ---- the weight ----------------------------------------------------------------------------------------------------------------

void GamePanel::PowerPanelChange(float num) {
    tween.Kill(true);
    const int from = std::exchange(currentNum, int(num * 10));
    const auto shown = std::make_shared<int>(from);
    tween = Tweens::Value([shown] { return *shown; }, [shown, self = Ref(this)](int x) { self->ShowWeight(*shown = x); }, currentNum, 0.3f,
                          Ref(this))
                .SetEase(Ease::Linear);
    Show(redPowerFill, currentNum > NearlyOverweight);
    Show(redBg, currentNum > Overweight);
}

void GamePanel::ShowWeight(int kilograms) {
    currentNumText->text(kilograms > Overweight ? chaozhong : Format("{}KG", kilograms));
    currentNumText->fontSize(LargestWeight);
    const float room = currentNumText->rectTransform()->rect().width / currentNumText->preferredWidth();
    currentNumText->fontSize(Clamp(LargestWeight * room, SmallestWeight, LargestWeight));
    for (auto& fill : {greenPowerFill, redPowerFill}) fill->fillAmount(float(kilograms) / Overweight);
}

void GamePanel::LateUpdate() {
    if (GlenthorManager::Instance()->gameState != GameState::Gaming) return;
    powerRect->anchoredPosition(OnCanvas(playerController->transform->position() + Vector3::up * 2.5f));
}

Vector2 GamePanel::OnCanvas(Vector3 world) {
    if (!gameCamera) gameCamera = GlenthorManager::Instance()->gameCamera;
    if (uisize == Vector2::zero) uisize = As<RectTransform>(canvas->transform)->rect().size();
    const Vector3 seen = gameCamera->WorldToScreenPoint(world);
    const auto part = [](float at, int size) { return (at - float(size / 2)) / float(size); };
    return Vector2(part(seen.x, Screen::width), part(seen.y, Screen::height)) * uisize;
}

}
