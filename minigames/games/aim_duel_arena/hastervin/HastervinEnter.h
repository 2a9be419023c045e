#pragma once
#include "minigames/games/aim_duel_arena/hastervin/GameData.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/FixedText.h"
#include "minigames/kits/small/NamedActions.h"
#include "minigames/kits/small/Scenery.h"
#include "minigames/kits/small/SoundByType.h"

// Hastervin: two fighters take turns with bow, javelin or bomb, until one of them is out of health.
namespace Hastervin {

enum class TipType { LevelTitle, HeadTip, RoleTip, MeterTip, LastTip, OkTip, BattleTip, ForceTip, AngleTip };
enum class SoundType {
    Body,
    Bomb,
    BombLaunch,
    BowGround,
    BowLaunch,
    BowRole,
    Btn,
    FinishHim,
    HeadShoot,
    JavelinGound,
    JavelinLaunch,
    JavelinRole,
    Win,
    YouLose
};

// What the host opens.
class HastervinEnter : public kits::LoggingEntry, public tq::Singleton<HastervinEnter> {
public:
    static inline std::string LevelTitle = "关卡", HeadTip = "爆头", RoleTip = "玩家", MeterTip = "米", LastTip = "最后一击",
                              OkTip = "好的", BattleTip = "决战", ForceTip = "力度", AngleTip = "角度";
    static inline List<std::string> RoleNameList{"我叫好哇噻", "左手画条龙", "穷的只剩钱", "安全区扛把子", "骑猪去兜风"};
    SharedRef<GameData> originData;  // nothing sets it
    kits::ActionTable btnLables;     // for the level's root, new with every level

    HastervinEnter() { suspendTells = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Finish() { Report(true, "Finish"); }

protected:
    void EndPlay() override;
};

// A label that shows one of the entry's texts.
class TextType : public kits::FixedText {
public:
    TipType type = TipType::HeadTip;
    std::string GetText() const override;
};

// The portrait of the role that carries it. The digits in the picture's name choose the role's own.
class RoleIcon : public Component {
public:
    Ref<Sprite> icon;
    std::string DisplayName() const;
};

class SoundManager : public kits::SoundByType<SoundManager, SoundType> {};
class Move : public kits::Move {};                    // a bird or a cloud in the background
class TextureOffset : public kits::TextureOffset {};  // the dashes of the second aim line

inline void Play(SoundType type, Ref<Transform> on = {}) {
    if (auto sounds = SoundManager::Ins()) sounds->PlaySoundByType(type, false, on);
}

}
