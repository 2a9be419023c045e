#pragma once
#include "engine/data/record.h"
#include <typeindex>

// What a game keeps of its player: small records, a file for each.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

class IData {
public:
    virtual ~IData() = default;
    virtual void Init() = 0;  // the values of a new player
};

// A record whose described fields are saved: DESCRIBE(Game::Profile, …::ISerializableData) { FIELDS(gold) }. Set IsDataDirty after a
// change, and the end of the frame saves it. A file of another version, or a damaged one, counts as none.
class ISerializableData : public IData {
public:
    int _dataVersion = 0;  // of the file
    bool IsDataDirty = false;

    virtual int GetDataVersion() const { return 20210715; }
    virtual std::string GetFileMark() const { return ""; }  // for several files of one class
    virtual void Serialize();
    virtual void OnSerializeResult(bool /*saved*/) {}
    virtual void Deserialize();
    virtual void OnDeserializeResult(bool /*read*/) {}
    const std::string& filePath();

private:
    friend class DataPool;
    const Class& Type() const;
    bool Read();
    const Class* type_ = nullptr;
    std::string path_;
};

// The one record of each class.
class DataPool {
public:
    template<class T> static T& Get() {
        auto& data = all_[typeid(T)];
        if (!data) {
            auto made = std::make_unique<T>();
            made->Init();
            data = std::move(made);
            if constexpr (std::is_base_of_v<ISerializableData, T>) Register(static_cast<T&>(*data), classOf<T>);
        }
        return static_cast<T&>(*data);
    }
    static void CheckSerialize();  // saves those that have changed
    static void Clear();           // saves nothing

private:
    static void Register(ISerializableData& data, Class& type);
    static inline std::map<std::type_index, std::unique_ptr<IData>> all_;
    static inline List<ISerializableData*> saved_;  // in the order of their making
};

}
