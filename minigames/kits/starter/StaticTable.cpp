#include "minigames/kits/starter/StaticTable.h"

DESCRIBE(starter::StaticItem) {
    FIELDS(m_selfIndex, m_id)
    VIEWS(SelfIndex, Id)
}
