// `ContentFaults`: hears what is wrong in stored content while it is read, such as a member that no
// field takes, which is most likely misspelt.
//
// Whoever reads content derives its `References` from this too. Then it hears of all records that
// are read with them, also of those within others.
#pragma once

#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "engine/application/log.h"
#include "engine/object/field_type.h"

namespace engine {

class ContentFaults {
public:
    // The rest of the content is read all the same.
    virtual void fault(LogKind kind, const std::string& what) const = 0;

    // Whether it is too where a value can't be read, so that one hears of all that is wrong. Else
    // the reading ends there with a `ContentError`.
    virtual bool bears_all() const { return false; }

    // Who listens to what is read with these; null when nobody does.
    static const ContentFaults* listener(const References& refs);

    // Nothing if nobody listens.
    static void tell(const References& refs, LogKind kind, const std::string& what);
    // A value that can't be read. Throws unless a listener bears it.
    static void refuse(const References& refs, const std::string& what);
    // A member that isn't among those that the class has.
    static void tell_unread(const References& refs, const ClassInfo& type, std::string_view member,
                            std::span<const std::string_view> known);

protected:
    ~ContentFaults() = default;
};

// As `NearestName::hint`: which class below `base` content most likely means by that name.
std::string class_hint(std::string_view name, const ClassInfo& base);

// For a record that shares its JSON object with `others`.
void read_record(const Json& in, void* record, const ClassInfo&, const References&,
                 std::initializer_list<std::string_view> others);

}  // namespace engine
