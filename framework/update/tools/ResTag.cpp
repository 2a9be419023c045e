#include "framework/update/tools/ResTag.h"

#include "engine/data/record.h"
#include "engine/data/text.h"
#include "framework/update/tools/LogHelp.h"
#include "framework/update/tools/ObjEx.h"

using namespace engine;

DESCRIBE(ResTagItem) {
    FIELDS(tag, adds, list, clist)
    METHODS(ClearAddList, ClearList, addList, Export, ExportTag, ExportClipBoard, ImportClipBoard)
}
DESCRIBE(ResTag, Component) {
    FIELDS(cTag, tags, parseList, parsefile)
    METHODS(GetTags, ToJson)
}

void ResTagItem::ExportClipBoard() const {
    std::string names;
    for (auto& name : list) names += name + "\n";
    LogHelp::clipboard(names);
    ObjEx::Print("已经添加到粘贴板");
}

void ResTagItem::ImportClipBoard() { list.AddRange(Split(LogHelp::clipboard(), " ")); }

List<std::string> ResTag::GetTags() const {
    List<std::string> names;
    for (auto& item : tags) names.Add(item.tag);
    return names;
}

std::string ResTag::ToJson(const Value& o) { return o ? engine::ToJson(o.data(), *o.type()).Write() : "null"; }
