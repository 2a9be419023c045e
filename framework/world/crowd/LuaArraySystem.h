#pragma once
#include "framework/world/World.h"
#include "framework/world/crowd/LuaArrAccess.h"

// A system that works on the tables of a script. No script may run while it does, as a table that grows moves: so it takes its
// arrays after its fill function, and its jobs have ended when ScheduleUpdate returns.
class LuaArraySystem : public SystemBase {
public:
    Jobs::Handle ScheduleUpdate(Jobs::Handle dependsOn) final;

protected:
    LuaArraySystem() = default;
    using Table = Ref<LuaArrAccess>;

    virtual void Run() = 0;  // an Error skips the frame
    static bool Bound(const Table& table) { return table && table->IsValid(); }
    static LuaArray ArrayOf(const Table& table) { return LuaArrAccessUtil::GetCArray(table); }
    static void Sync();
    static int WholeWordsBatch(int count);  // a share for each worker, in which no two write the same word of an ItemBits

    // From any worker: something that the script gave pointed outside a table, and was left out. It is logged once.
    void NoteOutside() { outside_.store(true, std::memory_order_relaxed); }
    int Cut(int count, std::initializer_list<int> capacities);

private:
    std::atomic<bool> outside_ = false;
    bool told_ = false;
};

// One bit for each item of a job, counted from 0: only those that are set reach the script.
class ItemBits {
public:
    static constexpr int InWord = 64;

    explicit ItemBits(int count) : words_(size_t(count + InWord - 1) / InWord) {}
    void Set(int item) { words_[unsigned(item) / InWord] |= uint64_t(1) << unsigned(item) % InWord; }
    bool Take(int item) {  // clears it; false: it wasn't set
        if (size_t(item) / InWord >= words_.size()) return false;
        uint64_t& word = words_[size_t(item) / InWord];
        const uint64_t bit = uint64_t(1) << unsigned(item) % InWord;
        return std::exchange(word, word & ~bit) & bit;
    }
    // In rising order, while `f` answers true.
    void Each(auto f) const {
        for (size_t i = 0; i < words_.size(); ++i)
            for (uint64_t left = words_[i]; left; left &= left - 1)
                if (!f(int(i) * InWord + std::countr_zero(left))) return;
    }
    void Gather(LuaArray result) const;  // the count, then as many item numbers as fit, from 1

private:
    std::vector<uint64_t> words_;
};

// The bits of an entity's state mask.
namespace StateMask {
enum : int {
    Wanted = 1,  // its visual
    Loaded = 2,
    Loading = 4,
    Dirty = 8,  // its transform is to be written
    Hud = 16,
    CanvasHud = 32,
    Shown = 64,  // at this view level
    InnerLod = 128,
    Attached = 1 << 10,  // it follows its parent
    Ignored = 1 << 20,   // by the culling and the transform update
    Held = 1 << 21,      // the movement leaves it where it is
};
}

// Entities have a data index, from 1, for their place in the arrays. A reference is key × Keys + slot; it is live while that slot of
// the indexer holds the same key × Keys + data index.
struct LuaEntityUtil {
    static constexpr int64_t Keys = 100000;
    static constexpr int Outside = -1;

    // 0 for a dead reference.
    static int Resolve(int64_t reference, LuaArray indexer) {
        const int64_t slot = reference % Keys;
        if (slot < 1) return 0;
        if (!indexer.Holds(slot)) return Outside;
        const uint64_t index = uint64_t(indexer.Long(slot)) - uint64_t(reference - slot);
        return index < Keys ? int(index) : 0;
    }
    static Vector3 Position(LuaArray positions, int64_t index) {
        return {positions.Float(3 * index - 2), positions.Float(3 * index - 1), positions.Float(3 * index)};
    }

    // These two count the entity from 0.
    static int GetHubParentLuaIndex(int i, LuaArray parentEntitiesArr, LuaArray positionsArr, LuaArray entitiesIndexerArr);
    static Vector3 GetHubPosition(int i, LuaArray parentEntitiesArr, LuaArray positionsArr, LuaArray entitiesIndexerArr,
                                  int& pLuaArrayIndex);
};
