#include "minigames/games/aim_duel_arena/hastervin/HastervinEnter.h"
#include "engine/data/text.h"
#include "minigames/games/aim_duel_arena/hastervin/HastervinLevelEnter.h"

DESCRIBE(Hastervin::TipType) { VALUES(LevelTitle, HeadTip, RoleTip, MeterTip, LastTip, OkTip, BattleTip, ForceTip, AngleTip) }
DESCRIBE(Hastervin::SoundType) {
    VALUES(Body, Bomb, BombLaunch, BowGround, BowLaunch, BowRole, Btn, FinishHim, HeadShoot, JavelinGound, JavelinLaunch, JavelinRole, Win)
    VALUES(YouLose)
}
DESCRIBE(Hastervin::HastervinEnter, kits::LoggingEntry) {
    STATICS(LevelTitle, HeadTip, RoleTip, MeterTip, LastTip, OkTip, BattleTip, ForceTip, AngleTip, RoleNameList)
    STATE(originData, btnLables)
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(Hastervin::TextType, kits::FixedText) { FIELDS(type) }
DESCRIBE(Hastervin::RoleIcon, engine::Component) { FIELDS(icon) }
DESCRIBE(Hastervin::SoundManager, kits::SoundPlayer) {
    VIEWS(Ins)
    METHODS(PlaySoundByType)
}
DESCRIBE(Hastervin::Move, kits::Move) {}
DESCRIBE(Hastervin::TextureOffset, kits::TextureOffset) {}

namespace Hastervin {

static std::string PathOf(const std::string& part) { return "dezororevo/hastervin/prefab/levelcomponents/" + part + ".prefab"; }

void HastervinEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    if (level < 1 || level > GameData::levelData.count()) return NoSuchLevel();
    LoadTemplate(PathOf("games"), [this](Ref<Template> root) {
        gameObj = Instantiate(root);
        gameObj->transform->localPosition(Vector3::zero);
        LoadTemplate(PathOf(Format("level{}", levelId)), [this](Ref<Template> field) {
            btnLables = kits::NamedActions(this, [this] { Finish(); });
            gameObj->GetComponent<HastervinLevelEnter>()->Init(levelId, btnLables, field);
            Plays();
            KeepAcrossScenes(gameObj);
        });
    });
}

void HastervinEnter::EndPlay() {
    if (auto root = Root()) root->GiveUp();
}

std::string TextType::GetText() const {
    const std::string* texts[] = {&HastervinEnter::LevelTitle, &HastervinEnter::HeadTip,  &HastervinEnter::RoleTip,
                                  &HastervinEnter::MeterTip,   &HastervinEnter::LastTip,  &HastervinEnter::OkTip,
                                  &HastervinEnter::BattleTip,  &HastervinEnter::ForceTip, &HastervinEnter::AngleTip};
    const auto i = size_t(type);
    return i < std::size(texts) ? *texts[i] : "";
}

std::string RoleIcon::DisplayName() const {
    std::string digits = icon ? icon->name() : "";
    std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
    auto& names = HastervinEnter::RoleNameList;
    const auto number = ToInteger(digits);
    return number && *number >= 1 && *number <= names.count() ? names[int(*number) - 1] : "";
}

}
