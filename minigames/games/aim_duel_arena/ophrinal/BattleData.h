#pragma once
#include "minigames/games/aim_duel_arena/ophrinal/Kit.h"

// What the player keeps from level to level. It reaches the host only as a text.
namespace Ophrinal {

class IData {
public:
    virtual ~IData() = default;
    virtual void Init() = 0;
};

// A record that is saved.
class ISerializableData : public IData {
public:
    int _dataVersion = 0;
    bool IsDataDirty = false;  // changed since it was last written

    virtual int GetDataVersion() const { return 20210716; }
    virtual std::string GetFileMark() const { return ""; }
    virtual void Serialize();
    virtual void OnSerializeResult(bool /*isSuccess*/) {}
    virtual void Deserialize();
    virtual void OnDeserializeResult(bool /*isSuccess*/) {}

    // JSON with '#' for each quotation mark.
    std::string ToText() const;
    bool FromText(std::string text);  // false: of another version, or damaged

protected:
    virtual const Type& Kind() const = 0;
};

// The player's upgrades and coins.
class BattleData : public ISerializableData {
public:
    int _HpLV = 100, _SpeedLV = 0, _diamond = 0;

    int HpLV() const { return _HpLV; }
    void HpLV(int v) {
        _HpLV = v;
        IsDataDirty = true;
    }
    int SpeedLV() const { return _SpeedLV; }
    void SpeedLV(int v) {
        _SpeedLV = v;
        IsDataDirty = true;
    }
    int diamond() const { return _diamond; }
    int addDiamond(int addVal);   // the new balance
    bool SubDiamond(int subVal);  // false: there are too few

    int GetDataVersion() const override { return 20220119; }
    void Init() override {}
    void OnDeserializeResult(bool isSuccess) override;

protected:
    const Type& Kind() const override { return typeOf<BattleData>; }
};

// The records in use, each made and read when first asked for.
class DataPool : public Singleton<DataPool> {
public:
    template<class T> static std::shared_ptr<T> Get() {
        auto& data = Instance().m_mapInstance[typeid(T)];
        if (!data) {
            auto made = std::make_shared<T>();
            data = made;
            made->Init();
            if constexpr (std::derived_from<T, ISerializableData>) {
                Instance().m_serializables.Add(made);
                made->Deserialize();
            }
        }
        return std::static_pointer_cast<T>(data);
    }
    static void CheckSerialize();  // writes those that have changed
    static void Clear();

private:
    std::map<std::type_index, std::shared_ptr<IData>> m_mapInstance;
    List<std::shared_ptr<ISerializableData>> m_serializables;
};

}
