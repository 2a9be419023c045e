#include "minigames/games/races_and_runners/prindovel/Lists.h"
#include "engine/data/text.h"
#include "minigames/games/races_and_runners/prindovel/Services.h"

using namespace engine;

DESCRIBE(Prindovel::RoleCamera, Component) {}
DESCRIBE(Prindovel::LevelItem, Component) {
    FIELDS(bgImage, iconImage, nameText, authorText, difficultyImage, stars, bgSprites, difficultySprites, iconSprites)
    STATE(levelInfo, levelIndex)
    METHODS(SetLevelInfo, OnClick)
}
DESCRIBE(Prindovel::MainLevelItem, Prindovel::LevelItem) {}
DESCRIBE(Prindovel::ResultLevelItem, Prindovel::LevelItem) {}
DESCRIBE(Prindovel::UIMain, Prindovel::UIBase) {
    FIELDS(originItem, roleCamera)
    STATE(items)
    METHODS(Get, Open, Close, Show, Hide, OnClick)
}
DESCRIBE(Prindovel::UIResult, Prindovel::UIBase) {
    FIELDS(starObjs, scoreText, nameText, backObj, nextObj, retryObj, caromText, hitText, missText, originItem)
    STATE(items)
    METHODS(Get, Open, Close, Show, Hide, OnClickRetry, OnClickNext, OnClickBack)
}

namespace Prindovel {

// ---- an entry ------------------------------------------------------------------------------------------------------------------

static void ShowFirst(const List<Ref<SceneObject>>& stars, int count) {
    for (int i = 0; i < stars.count(); ++i) stars[i]->SetActive(i < count);
}
static Ref<Sprite> Nearest(const List<Ref<Sprite>>& sprites, int& index) {
    index = Clamp(index, 0, std::max(sprites.count() - 1, 0));
    return sprites[index];
}

void LevelItem::SetLevelInfo(const LevelInfo& info, int index) {
    levelInfo = info;
    levelIndex = index;
    for (auto& [text, value] : {std::pair{nameText, info.name}, {authorText, info.author}}) {
        text->text(value);
        text->rectTransform()->sizeDelta({text->preferredWidth(), text->preferredHeight()});
    }
    bgImage->sprite(bgSprites[index % 2 ? 1 : 0]);
    difficultyImage->sprite(Nearest(difficultySprites, levelInfo.difficulty));
    iconImage->sprite(Nearest(iconSprites, index));
    ShowFirst(stars, UserData::Instance().starData[info.name]);
}

void MainLevelItem::OnClick() {
    GameData::levelName = levelInfo.name;
    GameData::levelIndex = levelIndex + 1;
    UIMain::Hide();
    StartRun();
}
void ResultLevelItem::OnClick() {
    GameData::levelName = levelInfo.name;
    GameData::levelIndex = levelIndex;
    UIResult::Hide();
    StartRun();
}

void Fill(List<Ref<LevelItem>>& items, Ref<LevelItem> model, const List<std::pair<LevelInfo, int>>& levels) {
    for (int i = 0; i < levels.count(); ++i) {
        if (i == items.count()) items.Add(i ? Instantiate(model, model->transform->parent()) : model);
        items[i]->SetLevelInfo(levels[i].first, levels[i].second);
        items[i]->object->SetActive(true);
    }
    for (int i = levels.count(); i < items.count(); ++i) {
        items[i]->object->SetActive(false);
        LogInfo(Format("tmpItem Active: {}", false));
    }
}

// ---- the screens ---------------------------------------------------------------------------------------------------------------

void UIMain::OnInitByCreate() {
    if (!roleCamera) roleCamera = FindComponent<RoleCamera>(true);
}
void UIMain::OnDialogBecameVisible(OpenParam) {
    roleCamera->object->SetActive(true);
    List<std::pair<LevelInfo, int>> levels;
    for (auto& info : LevelDefine::LEVEL_INFOS) levels.Add({info, levels.count()});
    Fill(items, originItem, levels);
}

void UIResult::OnDialogBecameVisible(OpenParam) {
    LogInfo("OnDialogBecameVisible");
    AudioManager::Instance()->StopBgMusic();
    nameText->text(GameData::levelName);
    scoreText->text(Format("{}", GameData::score));
    ShowFirst(starObjs, GameData::star);
    backObj->object->SetActive(true);
    retryObj->object->SetActive(true);

    auto& user = UserData::Instance();
    user.jewel += GameData::jewel;
    int& best = user.starData[GameData::levelName];
    best = std::max(best, GameData::star);
    user.SaveData();

    List<std::pair<LevelInfo, int>> levels;
    for (auto& level : LevelManager::Instance()->GetLevelData()) levels.Add({{level->levelName, "", 1}, level->levelIndex});
    Fill(items, originItem, levels);

    caromText->text(Format("连击：{}", GameData::comboCount));
    hitText->text(Format("命中：{}", GameData::hitCount));
    missText->text(Format("错过：{}", GameData::missCount));
}

void UIResult::OnClickRetry() {
    Hide();
    StartRun();
}
void UIResult::OnClickNext() {
    if (LevelManager::Instance()->GetLevel(GameData::levelIndex + 1)) ++GameData::levelIndex;
    OnClickRetry();
}
void UIResult::OnClickBack() {
    Hide();
    LeaveGame();
}

}
