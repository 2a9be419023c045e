#include "engine/data/record.h"
#include "engine/math/color.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"
#include "minigames/games/races_and_runners/sentorra/UIManager.h"
#include "minigames/games/races_and_runners/sentorra/WaySegment.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::UIText) { FIELDS(textName, textContent) }
DESCRIBE(SentorraMiniGame::UITextData) { FIELDS(UITextDatas) }

// What the game manager shows, and the colours that it knows.
namespace SentorraMiniGame {

static Ref<UIComponent> Element(const char* name) { return UIManager::instance->GetUICompent(name); }

// ---- the rings' number ---------------------------------------------------------------------------------------------------------

void SentorraGameManager::ShowRings(int count) {
    auto digit = [&](const char* name, int value, bool shown) {
        auto element = Element(name);
        element->object->SetActive(shown);
        element->SetImageSprite(GetNumSprite(value % 10));
    };
    digit("UnitImage", count, true);
    digit("DecadeImage", count / 10, count >= 10);
    digit("HundredsImage", count / 100, count >= 100);
    Element("CircleCountText")->SetTextText(std::to_string(count));
}
void SentorraGameManager::UpdateCircleTextUI() { ShowRings(playerInteraction->GetCircleCount()); }
void SentorraGameManager::UpdateCircleTextUIAtCount(int Count) {
    LogInfo(std::to_string(Count));
    ShowRings(Count);
}
Ref<Sprite> SentorraGameManager::GetNumSprite(int num) const { return numSprites[size_t(std::abs(int64_t(num)))]; }

// ---- bars ----------------------------------------------------------------------------------------------------------------------

void SentorraGameManager::UpdateScrollbar() {
    scrollbar->size(totalLenght == 0 ? 0 : playerInteraction->transform->position().z / totalLenght);
}

constexpr int FuryFromLevel = 20;
void SentorraGameManager::ResetFuryPrograssBar() {
    Element("FuryScrollbar")->transform->parent()->object->SetActive(level >= FuryFromLevel);
    SetFuryPrograssBar(0);
}
void SentorraGameManager::SetFuryPrograssBar(float size) {
    if (level >= FuryFromLevel) Element("FuryScrollbar")->SetScrollBarSize(size);
}
void SentorraGameManager::SetFireImageAlpha(float alpha) { Element("FireImage")->SetImageColorAlpha(alpha); }
void SentorraGameManager::PlayFuryeMaskAnim() { Element("FuryeMask")->SetTrigger("Furye"); }

// ---- guides --------------------------------------------------------------------------------------------------------------------

void SentorraGameManager::SetTipUIActive(bool v) { tipUI->SetTipUIActive(v); }

void SentorraGameManager::InstantiateTip() {
    if (level < 1 || level > 3) return;
    for (auto& tip : tips_) Destroy(tip);
    tips_.clear();
    int visited = 0;
    for (auto& way : waySegmentList) {
        if (!way->GetCircleParentCount()) continue;
        if (++visited > 3) break;
        for (auto& group : way->circleParents) {
            if (group->colorEnum != playerInteraction->colorEnum || !group->GetRingPicUpCount()) continue;
            tips_.Add(Instantiate(tipPrefab, group->transform));
            if (auto first = group->GetFirstRingPicUps()) tips_.Last()->transform->position(first->transform->position());
        }
    }
}

// ---- level buttons and texts that a screen may ask for -------------------------------------------------------------------------

void SentorraGameManager::InstantiateButton() {
    auto ui = UIManager::instance;
    for (int i = 1; i <= int(levelDict.size()); ++i) {
        auto button = Instantiate(ui->levelButtonPrefab, Element("LevelLayout")->transform)->GetComponent<UIComponent>();
        button->AddButtonListener([i] {
            Game()->SelectLevel(i);
            UIManager::instance->SetLevelPanelActive(false);
            PlayAudio(BGMNameEnum::ButtonOnClick);
        });
        button->SetButtonTextText(std::to_string(i));
        button->name(button->name() + std::to_string(i));
    }
}

void SentorraGameManager::LoadUITextData() {
    const std::string& file = uiTextAsset->path;
    for (auto& text : FromJson<UITextData>(Json::Parse(uiTextAsset->text, file), {.file = file}).UITextDatas)
        uiTextDict[text.textName] = text.textContent;
}
std::string SentorraGameManager::FindTextContent(const std::string& textName) const {
    if (auto found = uiTextDict.find(textName); found != uiTextDict.end()) return found->second;
    LogInfo("没有找到游戏对象名称为：" + textName + "的text内容");
    return "null";
}

// ---- colours -------------------------------------------------------------------------------------------------------------------

Color SentorraGameManager::GetColor(MaterialsColorEnum materialsColor) {
    static constexpr const char* colors[] = {"#FFCA52", "#5CFFA2", "#FF76CD", "#47DAFF", "#D29BFF"};
    Color color;
    ParseColor(colors[size_t(materialsColor)], color);
    return color;
}
MaterialsColorEnum SentorraGameManager::GetPlayerColorEnum() const { return playerInteraction->colorEnum; }
Color SentorraGameManager::GetPlayerEmissiveColor() const {
    return playerInteraction->playerBodyMeshRanderer->sharedMaterial()->GetColor("_EmissionColor");
}

}
