#include "minigames/games/board_and_chase/roquenlow/RoQuenlowEnter.h"
#include "engine/data/text.h"
#include "engine/draw/lighting.h"
#include "minigames/host/language/TinyLang.h"
#include "minigames/kits/small/Carried.h"
#include "minigames/kits/small/Delays.h"

DESCRIBE(RoQuenlow::GameData) { FIELDS(gold, score) }
DESCRIBE(RoQuenlow::RoQuenlowEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    STATICS(bgmVolume, effectVolume)
    STATE(originData, levelEnter)
    PROPERTIES(WaitLoaderNumber)
    METHODS(Success, InitLevel, GetLang)
}
DESCRIBE(RoQuenlow::LevelEnter, engine::Component) {
    FIELDS(levelName, winpar, lights, backGrounds, colors, mat, shadowTextures, hand, hand2, hand3, circle, tipImage, tipText, tipText2,
           tipText3, tipText4, angleText, textAsset, blackNode, levelPosNode, musicAS, effectAS)
    STATE(levelNode, num)
    METHODS(SetLightActive, GetNum)
}
DESCRIBE(RoQuenlow::PrefabsToolMono, kits::PrefabsToolMono) {}
DESCRIBE(RoQuenlow::GlommetObjectPool, kits::GlommetObjectPool) {}
DESCRIBE(RoQuenlow::ObjectPoolManager, kits::GlommetPools) { VIEWS(Instance) }
DESCRIBE(RoQuenlow::GameManager, engine::Component) {
    FIELDS(mainCamera, uiCamera)
    STATE(OnGameOver)
    VIEWS(Instance)
    METHODS(IsGameOver, GameOver)
}
DESCRIBE(RoQuenlow::AudioManager, engine::Component) {
    FIELDS(effectAS, effectAudioClipList)
    VIEWS(Instance)
    METHODS(PlayFX)
}
static const auto& delays = kits::CarryClass(engine::classOf<kits::DelayEventHandler>, "RoQuenlow.DelayEventHandler");

namespace RoQuenlow {

using TinyStaticData::TinyLang;

constexpr int Bundles = 7, AntiAliasing = 8, LevelsPerBackground = 2;

// ---- the entry -----------------------------------------------------------------------------------------------------------------------

void RoQuenlowEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    QualitySettings::antiAliasing = AntiAliasing;
    LoadAllPrefab();
}

void RoQuenlowEnter::LoadAllPrefab() {
    AtSessionEnd([this] {
        allPrefabs = {};
        levelEnter = nullptr;
    });
    WaitLoaderNumber(Bundles);
    for (int n = 1; n <= Bundles; ++n)
        LoadTemplate(Format("dezororevo/roquenlow/prefab/ab/loaddata{}.prefab", n), [this](Ref<Template> bundle) {
            if (auto listed = bundle->GetComponent<PrefabsToolMono>())
                for (auto& prefab : listed->prefabs) allPrefabs.AddPrefab(prefab);
            else LogError("没有找到PrefabsToolMono脚本");
            WaitLoaderNumber(waitLoaderNumber - 1);
        });
}

void RoQuenlowEnter::WaitLoaderNumber(int outstanding) {
    waitLoaderNumber = outstanding;
    if (outstanding == 0 && open()) StartInstateGame();
}

void RoQuenlowEnter::StartInstateGame() {
    TearDown();
    auto root = allPrefabs.GetPrefab("RoQuenlowRoot"), level = allPrefabs.GetPrefab(Format("Level{}", levelId));
    if (!root || !level) return;
    gameObj = Instantiate(root);
    levelEnter = GlommetToolKit::GetCurrentLevel<LevelEnter>();
    levelEnter->Init(levelId,
                     kits::NamedActions(
                         this, [this] { Success(); }, "Success"),
                     level);
    Plays();
    KeepAcrossScenes(gameObj);
}

static void TellStage(bool won) {
    if (auto manager = GameManager::instance) manager->OnGameOver.Try(won);
}
void RoQuenlowEnter::EndPlay() { TellStage(false); }
void RoQuenlowEnter::Success() {
    if (finished()) return;
    TellStage(true);
    Report(true, "Success");
}

void RoQuenlowEnter::InitLevel(Ref<TextAsset> langtext) {
    TinyLang::Init();
    TinyLang::ParserLangText(langtext->text);
}

std::string RoQuenlowEnter::GetLang(int id) {
    constexpr std::string_view Letters = "abefnrtv", Controls = "\a\b\x1b\f\n\r\t\v";
    const std::string raw = TinyLang::Get(id);
    std::string text;
    for (size_t i = 0; i < raw.size(); ++i) {
        if (raw[i] != '\\' || i + 1 == raw.size()) {
            text += raw[i];
            continue;
        }
        char sign = raw[++i];
        size_t digits = sign == 'u' ? 4 : sign == 'x' ? 2 : 0;
        auto code = raw.substr(i + 1, digits);
        if (digits && size_t(std::ranges::count_if(code, [](unsigned char c) { return std::isxdigit(c); })) == digits) {
            text += FromUtf16(std::u16string(1, char16_t(std::stoi(code, nullptr, 16))));
            i += digits;
        } else text += Letters.find(sign) == Letters.npos ? sign : Controls[Letters.find(sign)];
    }
    LogInfo(text);
    return text;
}

// ---- the stage -----------------------------------------------------------------------------------------------------------------------

void LevelEnter::Init(int levelId, const kits::ActionTable&, Ref<SceneObject> level) {
    musicAS->volume = RoQuenlowEnter::bgmVolume;
    effectAS->volume = RoQuenlowEnter::effectVolume;
    levelName->text(std::to_string(levelId));
    levelNode = Instantiate(level, transform);
    for (auto& background : backGrounds) background->SetActive(false);
    num = (levelId - 1) / LevelsPerBackground % std::max(1, backGrounds.count());
    backGrounds[num]->SetActive(true);
    mat->SetTexture("_MainTex", shadowTextures[num]);
    RoQuenlowEnter::Instance()->InitLevel(textAsset);
    Input::multiTouch(false);
}

void LevelEnter::SetLightActive(bool isActive) {
    for (auto& light : lights) light->SetActive(isActive);
}

void GameManager::GameOver(bool success) {
    if (!IsGameOver()) success ? RoQuenlowEnter::Instance()->Success() : RoQuenlowEnter::Instance()->Fail();
}

void AudioManager::PlayFX(const std::string& key) {
    auto item = std::ranges::find(effectAudioClipList, key, &tq::MiniGameBase::SoundItem::Name);
    if (item != effectAudioClipList.end()) effectAS->PlayOnce(item->audioClip);
}

}
