#pragma once
#include "engine/animation/timeline.h"
#include "framework/battle/editor/CSVParser.h"
#include <set>

// For the designers' skill editor; the game calls none of this.

namespace Dravo::Battle {
class BattleActorNode;
class BattlePlayer;
class EpisodeAction;
class Role;
}

// One level of a skill.
struct SkillItem {
    int SkillLv = 0, SkillId = 0, HitCount = 0, SegmentCount = 0;
    std::string ResPath;  // of its timeline
};
struct SkillInfo {
    int heroSkillID = 0;
    engine::List<SkillItem> items;
};
struct HeroSkillInfo {
    int heroID = 0;
    std::string heroRes;
    engine::List<SkillInfo> infos;
    std::string summonRes;
};
class SkillEditorConfigAssets : public engine::DataAsset {
public:
    engine::List<HeroSkillInfo> heroInfo;

    HeroSkillInfo* GetHeroInfo(int id);  // none: unknown
};

// A cast without a report.
struct BattleActionInfo {
    int ActionID = 0;
    engine::Ref<Dravo::Battle::EpisodeAction> attackerAction;
    engine::List<engine::Ref<Dravo::Battle::EpisodeAction>> defenderAction;
};

// Previews skills, and lists heroes and their skills from the designers' tables, logging what is wrong with them.
class SkillUtil {
public:
    template<class T> using Ref = engine::Ref<T>;
    using Role = Dravo::Battle::Role;
    using Table = std::shared_ptr<CSVParser::RecordFile>;
    using Skills = engine::List<SkillInfo>;

    static Ref<engine::Template> GetHeroPrefab(const std::string& path);  // finds none
    static Ref<Role> CreateTempRole(const Ref<Dravo::Battle::BattlePlayer>& battlePlayer, uint32_t id,
                                    const Ref<Dravo::Battle::BattleActorNode>& node);
    static std::optional<BattleActionInfo> CreateTempAction(const Ref<Role>& attacker, const engine::List<Ref<Role>>& defenders);
    static void LoadPlayableAsync(const std::string& resPath, const engine::Callback<void(Ref<engine::TimelineAsset>)>& callback);
    static void LoadPrefabAsync(const std::string& resPath, int team, int pos,
                                const engine::Callback<void(Ref<engine::Template>, int team, int pos)>& callback);
    static double GetDirectorDuring(const Ref<engine::TimelineAsset>& skill);

    static inline std::string csvPath = "../../Tools/csv_script/", encodingName = "GB2312";
    static inline std::string heroCSVName = "Hero.csv", heroSkillCSVName = "HeroSkill.csv", skillCSVName = "Skill.csv",
                              buffCSVName = "Buff.csv", effectCSVName = "Effect.csv", modeulCSVName = "Modul.csv";
    static inline std::set<std::string> ignoreSkill{"art/skill/common/common_wubiaoxian.playable"};

    static void ClearCache();
    static std::optional<engine::List<CSVParser::Record>> GetAllHero();
    static void GetHeroPath(int heroID, HeroSkillInfo& heroskill);
    static std::string CheckHeroModule(int modelID, int& summonID);  // the model's path; empty: none
    static std::optional<Skills> GetHeroSkillInfo(int heroID);
    static bool ParseHeroSkill(const std::string& heroSkillID, Skills& parsedSkill);
    static void ParseHeroSkillAndCheck(const std::string& heroSkillID, const CSVParser::RecordData& heroSkillRecord,
                                       const CSVParser::RecordFile& skillRecordFile, Skills& parsedSkill);
    static void CheckBuffValid(const std::string& buffID, CSVParser::Texts& resualt);  // adds the skills that it casts
    static void CheckSkillValid(const CSVParser::RecordFile& skillRecordFile, const std::string& skillID, const std::string& skillLevel,
                                SkillInfo& skillInfo);

private:
    static Table Read(const std::string& name);
    static engine::List<CSVParser::Record> Hero(int heroID);

    static inline std::map<std::string, Table> tables;                               // by file
    static inline std::map<int, std::pair<std::string, std::string>> heroPathCache;  // its own, and its summoned unit's
    static inline std::map<int, Skills> heroSkillCache;
    static inline engine::List<CSVParser::Record> allHeroIDCache;
};

// What the editor puts on the six slots of a side. Ids flow from the fields into the list, paths and templates the other way.
class SomeCustomClass {
public:
    template<class T> using Slots = std::array<T, 6>;

    int Pos_1 = 0, Pos_2 = 0, Pos_3 = 0, Pos_4 = 0, Pos_5 = 0, Pos_6 = 0;
    std::string Path_1, Path_2, Path_3, Path_4, Path_5, Path_6;
    engine::Ref<engine::Template> prefab_1, prefab_2, prefab_3, prefab_4, prefab_5, prefab_6;

    Slots<int>& heroIDList();
    Slots<std::string>& pathList();
    Slots<engine::Ref<engine::Template>>& prefabList();
    void Update();

private:
    std::optional<Slots<int>> curHeroIDList;
    std::optional<Slots<std::string>> curPahtList;
    std::optional<Slots<engine::Ref<engine::Template>>> curPrefabList;
};
