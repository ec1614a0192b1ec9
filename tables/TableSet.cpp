#include "tables/TableSet.hpp"

namespace tables {

struct TableSet::Tables {
#define MEMBER(Row) ConfigTable<records::Row> Row;
  TABLES(MEMBER)
#undef MEMBER
};

TableSet::TableSet() : tables_(std::make_unique<Tables>()) {}
TableSet::TableSet(TableSet&& other) noexcept : TableSet() {
  *tables_ = std::move(*other.tables_);
}
TableSet& TableSet::operator=(TableSet&& other) noexcept {
  *tables_ = std::move(*other.tables_);
  return *this;
}
TableSet::~TableSet() = default;

#define DEFINE_ACCESS(Row)                                \
  template <>                                             \
  const ConfigTable<records::Row>& TableSet::Of() const { \
    return tables_->Row;                                  \
  }                                                       \
  template <>                                             \
  ConfigTable<records::Row>& TableSet::Of() {             \
    return tables_->Row;                                  \
  }
TABLES(DEFINE_ACCESS)
#undef DEFINE_ACCESS

}  // namespace tables
