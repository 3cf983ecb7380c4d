// `UnreadMembers`: hears what stored content says in vain. A member that no field takes is most
// likely misspelt.
//
// Whoever reads content derives its `References` from this too. Then it hears of all records that
// are read with them, also of those within others.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "engine/object/field_type.h"

namespace engine {

class UnreadMembers {
public:
    virtual void unread(const ClassInfo& type, const std::string& member) const = 0;

    // For content that is no record. Nothing if nobody listens.
    static void tell(const References& refs, const ClassInfo& type, const std::string& member);

protected:
    ~UnreadMembers() = default;
};

// For a record that shares its JSON object with `others`.
void read_record(const Json& in, void* record, const ClassInfo&, const References&,
                 std::initializer_list<std::string_view> others);

}  // namespace engine
