#pragma once
#include "engine/core/asset.h"

namespace shella {
using namespace engine;

// A row of a table as it was written: texts, read by their column. What doesn't fit is an Error that names it.
struct Row {
    const List<std::string>& cells;
    const std::string& Text(int column) const;
    int Number(int column) const;
    float Decimal(int column) const;
    List<int> Numbers(int column, std::string_view separator) const;  // of one cell
    List<float> Decimals(int column, std::string_view separator) const;
};

// A table of a game. Its file holds `rows`, lists of texts below a `head`, which are read when it is loaded:
//
//     {"GastrelEnter.SkinConfig": {"rows": [["0", "Runner", "跑者", "0", "0"], …]}}
class BaseConfig : public DataAsset {
public:
    List<std::string> head;
    List<List<std::string>> rows;

    void ReSetData(const List<std::string>& headContents, const List<List<std::string>>& data) { ReSet(headContents, data); }
    void OnLoad() override { ReSetData(head, rows); }

protected:
    virtual void ReSet(const List<std::string>& headContents, const List<List<std::string>>& data) = 0;
};

// The usual one: records with an id. class SkinConfig : public shella::Config<SkinInInfo> { SkinInInfo Read(Row row) const override; };
template<class Info> class Config : public BaseConfig {
public:
    List<Info> infos;

    const Info* GetInfo(int id) const {  // the first of that id, or none
        for (auto& info : infos)
            if (info.id == id) return &info;
        return nullptr;
    }

protected:
    virtual Info Read(Row row) const = 0;
    void ReSet(const List<std::string>&, const List<List<std::string>>& data) override {
        infos.clear();
        for (auto& cells : data) infos.Add(Read({cells}));
    }
};

}
