#pragma once
#include "minigames/kits/shell_b/Shell.h"

// Designers' tables: lines of cells between tabs. The second line names the columns, the rows follow.
//
//     struct RefChance { int ChangeID = 0, Change = 0; float Heigh = 0; };
//     DESCRIBE(RonfeldoEnter::RefChance) { FIELDS(ChangeID, Change, Heigh) }       each from the column of its name; the first is the key
//     RefTable<RefChance>::Load(text);  RefTable<RefChance>::GetRef(1001)->Change
//
// What can't be read is logged and left out, or 0 in its cell: a table never fails as a whole.
namespace tessaly {

class D2TableMgr {
public:
    using Cells = std::map<std::string, std::string>;  // by column
    struct Line {
        std::string id;  // its first cell as it is written
        Cells cells;
    };
    static List<Line> LoadTableByText(const std::string& tableName, const std::string& text, int fieldLine = 2, int contentLine = 3);
    static void LoadByLine(void* row, Class& c, const Cells& cells, int line);
    static std::string AssetName(const Class& c);  // "chance" of RefChance
};

// The rows of one kind, in the order of the table. They stay for the next level; loading binds over them.
template<class T> class RefTable {
public:
    static inline List<std::shared_ptr<T>> cacheMap;

    static std::shared_ptr<T> GetRef(int id) {  // a missing one is logged
        auto row = Find(id);
        if (!row) LogError(Format("error {} key:{}", ShortName(classOf<T>), id));
        return row;
    }
    static void Load(Ref<TextAsset> text) {
        int line = 3;
        for (auto& [id, cells] : text ? D2TableMgr::LoadTableByText(text->path, text->text) : List<D2TableMgr::Line>()) {
            auto row = std::make_shared<T>();
            D2TableMgr::LoadByLine(row.get(), classOf<T>, cells, line++);
            if (auto known = Find(Key(*row))) *known = *row;
            else cacheMap.Add(row);
        }
        LogInfo(Format("LoadTable:<{}> end !!! cnt:{}", D2TableMgr::AssetName(classOf<T>), cacheMap.count()));
    }
    static Routine LoadFrom(const LocalAssetMgr& assets) {  // through the host
        auto bound = std::make_shared<bool>();
        assets.Load_RefData(D2TableMgr::AssetName(classOf<T>), [bound](Ref<TextAsset> text) {
            Load(text);
            *bound = true;
        });
        const std::function<bool()> done = [bound] { return *bound; };
        co_await Until(done);
    }

private:
    static int Key(const T& row) { return *static_cast<const int*>(classOf<T>.Ready().fields.front().Address(const_cast<T*>(&row))); }
    static std::shared_ptr<T> Find(int key) {
        for (auto& row : cacheMap)
            if (Key(*row) == key) return row;
        return nullptr;
    }
};

// ---- the rows of the shell's own tables, for games that load them --------------------------------------------------------------

struct RefUnits {
    int UnitsID = 0;
    std::string Part;  // behind a BigNumber of UnitsID + 1 thousands
};

enum class TaskType { Nothing, SignInDay, GradeNum, BestScore, GameTimes, ReliveTimes };
struct RefTask {
    int TaskId = 0;
    tessaly::TaskType TaskType{};
    int Condition = 0;
};

enum class RewardType { Coin, Item };
struct RefSign {
    int Day = 0;
    tessaly::RewardType RewardType{};
    int RewardNum = 0;
};

enum class UnLockType { None, Gold, Task };
struct RefShop {
    int ItemId = 0;
    tessaly::UnLockType UnLockType{};
    int Param = 0;
    std::string Desc;
};

}
