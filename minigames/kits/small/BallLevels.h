#pragma once
#include "minigames/kits/starter/StaticTable.h"

// Levels of games whose balls have to reach a bucket.
namespace kits {
using namespace engine;

struct BallLevelItem : starter::StaticItem {
    COLUMN(int, m_initBall, InitBall)                // at first
    COLUMN(int, m_requiredBall, RequiredBall)        // for the bucket
    COLUMN(std::string, m_levelPrefab, LevelPrefab)  // the name of the level's template
};

// Stands on the root, and puts the level below it that a row of the table names. Each template is loaded once.
class BallLevels : public Component {
public:
    Ref<TextAsset> levelTextAsset;  // the table
    Ref<SceneObject> m_levelObj;
    int curLevelTargetNum = 400, initBallNum = 5;  // of the row
    int doorTxtFontSize = 38;

protected:
    void Build(const BallLevelItem& row);  // in the place of the level that stands; nothing while one is being built
    virtual void LoadLevel(const std::string& lowerName, std::function<void(Ref<Template>)> f) = 0;
    virtual void OnBorn() = 0;

private:
    Routine BornLevel(std::string name);
    void Place(Ref<Template> level);

    std::map<std::string, Ref<Template>> m_prefabDic;  // by their names in the table
    bool building_ = false;
};

}
