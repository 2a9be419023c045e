/*
 * Makes tagged lists of resource names known to the engine and carries a tag's names to and from
 * the clipboard.
 */
#include "framework/util/ResTag.h"

#include "engine/data/text.h"
#include "framework/util/log/LogHelp.h"
#include "framework/util/log/ObjEx.h"

using namespace engine;

DESCRIBE(ResTagItem) {
    FIELDS(tag, adds, list, clist)
    METHODS(ClearAddList, ClearList, addList, Export, ExportTag, ExportClipBoard, ImportClipBoard)
}
DESCRIBE(ResTag, Component) {
    FIELDS(cTag, tags, parseList, parsefile)
    METHODS(GetTags, ToJson)
    METHOD(ToObj, [](const Class* type, const std::string& s) { return FromJson(Json::Parse(s), type); })
}

void ResTagItem::ExportClipBoard() const {
    std::string names;
    for (auto& name : list) names += name + "\n";
    LogHelp::clipboard(names);
    ObjEx::Print("已经添加到粘贴板");
}

// Adds to the names already in the list; call ClearList first to replace them.
void ResTagItem::ImportClipBoard() { list.AddRange(Split(Composed(LogHelp::clipboard()), " ")); }

List<std::string> ResTag::GetTags() const {
    List<std::string> names;
    // One entry for each item, in order, so repeated tags appear repeatedly.
    for (auto& item : tags) names.Add(item.tag);
    return names;
}
