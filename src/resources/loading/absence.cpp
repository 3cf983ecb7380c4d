/*
 * Keeps, for a run of failures with the same reason, when it began, when it last failed and how
 * often; the other methods work out from these how long to rest.
 */
#include "resources/loading/absence.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/application/time.h"
#include "resources/download/down_res_info.h"

namespace client {
namespace {

// Seconds.
constexpr double kShortestRest = 1, kShortestRestAfterAnswer = 8;
constexpr double kLongestRest = 30, kLongestRestForMissing = 600;
constexpr double kUntilMissing = 50;

}  // namespace

void Absence::note(const DownResInfo& failed) {
    const Reason reason = failed.WasCutOff                                 ? Reason::kCutOff
                          : !failed.WasRefused                             ? Reason::kNone
                          : failed.Result == DownloadResult::MD5_NOT_MATCH ? Reason::kLoginPage
                                                                           : Reason::kRefused;
    last_ = engine::Time::real();
    // Another reason begins a new run, so the rests are short again.
    if (std::exchange(reason_, reason) != reason) {
        first_ = last_;
        tries_ = 0;
    }
    ++tries_;
}

bool Absence::was_refused() const {
    return reason_ == Reason::kLoginPage || reason_ == Reason::kRefused;
}

// Lasts from the first to the last refusal, so a single one gives 0 and waiting alone doesn't make
// a file missing.
double Absence::refused_for() const { return reason_ == Reason::kRefused ? last_ - first_ : 0; }

bool Absence::is_missing() const { return refused_for() >= kUntilMissing; }

bool Absence::was_just_noted() const { return engine::Time::real() < last_ + kShortestRest; }

bool Absence::is_due() const {
    const double shortest = was_refused() ? kShortestRestAfterAnswer : kShortestRest;
    const double longest = is_missing() ? kLongestRestForMissing : kLongestRest;
    // Refusals rest 8, 16, then 30 seconds instead of 32. If asked for when due, the fourth comes
    // after 54 seconds: the file is missing, and rests 64.
    return engine::Time::real() >= last_ + std::min(shortest * std::exp2(tries_ - 1), longest);
}

}  // namespace client
