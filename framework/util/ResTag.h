#pragma once
#include "engine/core/component.h"
#include "engine/data/record.h"

struct ResTagItem {
    std::string tag;
    engine::List<engine::Ref<engine::Object>> adds;
    engine::List<std::string> list, clist;  // names of resources

    void ClearAddList() { adds.clear(); }
    void ClearList() { list.clear(); }
    void addList() {}  // these three work only in an editor
    void Export(const std::string&) {}
    void ExportTag() { Export(""); }
    void ExportClipBoard() const;  // a line for each name
    void ImportClipBoard();        // names between blanks
};

// Named lists of resources, for developers.
class ResTag : public engine::Component {
public:
    std::string cTag = "mini";
    engine::List<ResTagItem> tags;
    std::string parseList;
    engine::Ref<engine::Object> parsefile;

    engine::List<std::string> GetTags() const;
    static std::string ToJson(const engine::Value& o) { return engine::ToJson(o).Write(); }
    template<class T> static T ToObj(const std::string& s) { return engine::FromJson<T>(engine::Json::Parse(s)); }
};
