#pragma once
#include "engine/core/engine.h"
#include "minigames/kits/starter/StaticTable.h"
#include <typeindex>

namespace starter {

// A game's tables by their classes.
class Tables {
public:
    void Add(std::type_index type, std::shared_ptr<IStatic> table);  // parses it; a second one of a class is an Error
    std::shared_ptr<IStatic> Find(std::type_index type) const;       // none when it isn't there
    std::shared_ptr<IStatic> Get(std::type_index type) const;        // an Error then

private:
    std::map<std::type_index, std::shared_ptr<IStatic>> tables_;
};

// Holds them for as long as the level's root lives. It wakes up before the game's other components.
class TableHolder : public Component {
public:
    Tables m_mapInstance;

    void OnDestroy() override { m_mapInstance = {}; }
};

template<class Self> class StaticPool : public TableHolder {
public:
    static inline Ref<Self> s_instance;

    template<class T> static void Register(std::shared_ptr<T> table) { s_instance->m_mapInstance.Add(typeid(T), table); }
    template<class T> static void Register(Ref<TextAsset> csv) {
        try {
            Register(std::make_shared<T>(csv->text));
        } catch (const Error& e) {
            throw Error(Format("{}: {}", csv->path, e.what()));
        }
    }
    template<class T> static auto Get() { return std::static_pointer_cast<T>(s_instance->m_mapInstance.Get(typeid(T))); }
    template<class T> static auto Find() { return std::static_pointer_cast<T>(s_instance->m_mapInstance.Find(typeid(T))); }
    template<class T> static typename T::Row RowOf(int id) {  // none also without the table, or a level
        auto table = s_instance ? Find<T>() : nullptr;
        return table ? table->GetByKey(id) : nullptr;
    }

    void Awake() override {
        s_instance = static_cast<Self*>(this);
        ReadTables();
    }
    void OnDestroy() override {
        TableHolder::OnDestroy();
        if (s_instance.object() == this) s_instance = nullptr;
    }

protected:
    virtual void ReadTables() {}
};

// The same for a game whose only table is that of its levels.
template<class Self, class LevelStatic> class LevelPool : public StaticPool<Self> {
public:
    Ref<TextAsset> mLevelObj;

private:
    void ReadTables() override { this->template Register<LevelStatic>(mLevelObj); }
};

}
