#include "minigames/games/aim_duel_arena/varrusk/VarruskEnter.h"
#include "minigames/games/aim_duel_arena/varrusk/GameData.h"
#include "minigames/games/aim_duel_arena/varrusk/VarruskLevelEnter.h"

using namespace engine;

DESCRIBE(Varrusk::VarruskEnter, tq::GameEntry) {
    STATE(btnLables)
    STATICS(bgmVolume, LevelTitle, HeadTitle, SuccessTitle, KillEnemiesAboveTitle, FailTitle, ReloadTitle, FloipTitle, ShootTitle,
            ClearTitle, LowAmmoTitle, StartTip, foreMulti)
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(Varrusk::TipType) { VALUES(LevelTitle, ReloadTitle, FloipTitle, ShootTitle, ClearTitle, LowAmmoTitle, StartTip) }
DESCRIBE(Varrusk::TextType, kits::FixedText) { FIELDS(type) }
DESCRIBE(Varrusk::SoundType) {
    VALUES(Btn, CutRope, EnemyDieHit, Explosion, Fail, Heal, Rebound, Reload, Shot, Success, Warning, EnemyAttack, EnemyBodyHit, GunHurt,
           GunSplit, ManDie, WomenDie, BossDie)
}
DESCRIBE(Varrusk::SoundManager, kits::SoundPlayer) {
    VIEWS(Ins)
    METHODS(PlaySoundByType)
}

namespace Varrusk {

void VarruskEnter::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    if (level < 1 || level > GameData::levelData.count()) return NoSuchLevel();
    LoadTemplate("dezororevo/varrusk/prefab/levelcomponents/games.prefab", [this](auto root) {
        gameObj = Instantiate(root);
        gameObj->transform->localPosition(Vector3::zero);
        LoadTemplate(Format("dezororevo/varrusk/prefab/levelcomponents/level{}.prefab", levelId), [this](auto content) {
            btnLables = kits::NamedActions(this, [this] { Finish(); });
            gameObj->GetComponent<VarruskLevelEnter>()->Init(levelId, btnLables, content, loader);
            Plays();
            KeepAcrossScenes(gameObj);
        });
    });
}

void VarruskEnter::EndPlay() {
    const auto game = Root();
    if (!game) return;
    game->gameFlag = false;
    game->slowRecoverEquip = true;  // nothing else would end a slow motion or a reload under way
}

std::string TextType::GetText() const {
    const std::string* texts[] = {&VarruskEnter::LevelTitle, &VarruskEnter::ReloadTitle, &VarruskEnter::FloipTitle,
                                  &VarruskEnter::ShootTitle, &VarruskEnter::ClearTitle,  &VarruskEnter::LowAmmoTitle,
                                  &VarruskEnter::StartTip};
    return size_t(type) < std::size(texts) ? *texts[size_t(type)] : "";
}

void SoundManager::Awake() {
    SoundByType::Awake();
    if (auto own = GetComponent<AudioSource>()) own->volume = VarruskEnter::bgmVolume;
}

}
