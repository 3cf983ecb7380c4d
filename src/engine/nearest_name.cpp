/*
 * Counts the slips between a wanted name and each candidate and remembers the best so far.
 * `slips_` is both the best count and the bar for the next name, so it only falls, and a tie keeps
 * the earlier name. The shortest name that contains the wanted one is kept aside as a fallback.
 */
#include "engine/nearest_name.h"

#include <algorithm>
#include <vector>

namespace engine {
namespace {

std::string in_small_letters(std::string_view text) {
    std::string small(text);
    for (char& letter : small) {
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
    }
    return small;
}

std::size_t slips_between(std::string_view a, std::string_view b) {
    // How far each beginning of `a` is from those of `b`: for this letter and the two before it.
    std::vector<std::size_t> row(b.size() + 1), last(row), before_last(row);
    for (std::size_t j = 0; j <= b.size(); ++j) row[j] = j;
    for (std::size_t i = 1; i <= a.size(); ++i) {
        before_last.swap(last);
        last.swap(row);
        row[0] = i;
        for (std::size_t j = 1; j <= b.size(); ++j) {
            row[j] = std::min({last[j] + 1, row[j - 1] + 1, last[j - 1] + (a[i - 1] != b[j - 1])});
            // Two letters that changed places cost one slip, not two: "ab" and "ba" take
            // `before_last[0] + 1`, which is 1.
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1]) {
                row[j] = std::min(row[j], before_last[j - 2] + 1);
            }
        }
    }
    return row[b.size()];
}

}  // namespace

// The bar starts one above what is allowed, as `consider` wants fewer: 5 letters give 2 and bear
// one slip, 8 give 3.
NearestName::NearestName(std::string_view wanted)
    : wanted_(in_small_letters(wanted)), slips_(std::max<std::size_t>(wanted.size() / 4, 1) + 1) {}

void NearestName::consider(std::string_view known) {
    constexpr std::size_t kTelling = 4;  // fewer letters are in too many names
    if (wanted_.size() >= kTelling && (longer_.empty() || known.size() < longer_.size()) &&
        in_small_letters(known).find(wanted_) != std::string::npos) {
        longer_ = known;
    }
    const std::size_t longer = std::max(known.size(), wanted_.size());
    // The difference in length is the least number of slips, so hopeless names are spared the
    // table.
    if (known.empty() || longer - std::min(known.size(), wanted_.size()) >= slips_) return;
    const std::size_t slips = slips_between(wanted_, in_small_letters(known));
    if (slips >= slips_) return;
    slips_ = slips;
    name_ = known;
}

}  // namespace engine
