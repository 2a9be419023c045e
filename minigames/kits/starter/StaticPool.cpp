#include "minigames/kits/starter/StaticPool.h"

DESCRIBE(starter::TableHolder, engine::Component) { ORDER(-50) }

namespace starter {

void Tables::Add(std::type_index type, std::shared_ptr<IStatic> table) {
    if (Find(type)) throw Error(Format("the table {} is registered already", type.name()));
    table->Parse();
    tables_[type] = std::move(table);
}

std::shared_ptr<IStatic> Tables::Find(std::type_index type) const { return tables_.contains(type) ? tables_.at(type) : nullptr; }

std::shared_ptr<IStatic> Tables::Get(std::type_index type) const {
    if (auto table = Find(type)) return table;
    throw Error(Format("the table {} is not registered", type.name()));
}

}
