#include "Runtime/Duels/DuelMatch.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "Engine/Format.h"
#include "Engine/Split.h"
#include "Engine/Store.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Daily.h"

namespace vantorel {

static constexpr const char* FORM = "vantorel.duel.form";
static constexpr const char* LAST_DAY = "vantorel.duel.lastday";
static constexpr const char* BACK_LEFT = "vantorel.duel.back";
static constexpr const char* PROMOTED = "vantorel.duel.promo";
static constexpr int NEVER = std::numeric_limits<int>::min();

// The lowest chance of a returning player's first duels.
static constexpr std::array<float, 2> BACK = {0.8f, 0.75f};

// --- Form -----------------------------------------------------------------------------------------------------------

DuelMatch::History DuelMatch::Form() {
    History form;
    std::string text = Store::Text(FORM);
    for (std::string_view entry : Split(text, ' ')) {
        if (entry.size() < 2) continue;
        if (std::optional<float> m = ParseFloat(entry.substr(0, entry.size() - 1))) form.push_back({*m, entry.back()});
    }
    return form;
}

void DuelMatch::Note(float m, char o) {
    History form = Form();
    form.push_back({m, o});
    std::string text;
    for (size_t i = form.size() > KEEP ? form.size() - KEEP : 0; i < form.size(); i++)
        text += (text.empty() ? "" : " ") + ToText(form[i].m, "0.00") + form[i].o;
    Store::SetText(FORM, text);
    NoteDay();
    Store::Save();
}

static int BackLeft() { return std::clamp(Store::Int(BACK_LEFT), 0, static_cast<int>(BACK.size())); }

void DuelMatch::NoteDay() {
    bool returned = DaysAway() >= BACK_DAYS;
    Store::SetInt(BACK_LEFT, returned ? static_cast<int>(BACK.size()) - 1 : std::max(BackLeft() - 1, 0));
    Store::SetInt(LAST_DAY, Daily::Today());
}

void DuelMatch::NotePromotion(int playedAfter) {
    Store::SetInt(PROMOTED, playedAfter);
    Store::Save();
}

int DuelMatch::Streak(const History& form, char o) {
    int count = 0;
    for (auto result = form.rbegin(); result != form.rend(); ++result) {
        if (result->o == 'O' || result->o == 'S') continue;
        if (result->o != o) break;
        count++;
    }
    return count;
}

int DuelMatch::DaysAway() {
    int last = Store::Int(LAST_DAY, NEVER);
    return last == NEVER ? 0 : Daily::Today() - last;
}

// --- Skill and chance ----------------------------------------------------------------------------------------------

DuelMatch::Estimate DuelMatch::Skill(const History& form) {
    int n = std::min<int>(form.size(), USE);
    std::array<float, USE> latest = {};
    for (int j = 0; j < n; j++) latest[j] = form[form.size() - 1 - j].m;
    if (n > 0) {
        std::array<float, USE> sorted = latest;
        std::sort(sorted.begin(), sorted.begin() + n);
        float least = sorted[n / 2] - CLIP;
        for (int j = 0; j < n; j++) latest[j] = std::max(latest[j], least);
    }

    float weights = std::max(0.0f, 1 - static_cast<float>(n) / FADE) * PRIOR_W;
    float sum = weights * MU0;
    float weight = 1;
    for (int j = 0; j < n; j++, weight *= DECAY) {
        weights += weight;
        sum += weight * latest[j];
    }
    float mu = weights > 0 ? sum / weights : MU0;

    float spreadWeights = PRIOR_SPREAD_W, squares = PRIOR_SPREAD_W * SIGMA0 * SIGMA0;
    weight = 1;
    for (int j = 0; j < n; j++, weight *= DECAY) {
        spreadWeights += weight;
        squares += weight * (latest[j] - mu) * (latest[j] - mu);
    }
    return {mu, std::clamp(std::sqrt(squares / spreadWeights), SIGMA_MIN, SIGMA_MAX)};
}

// The error function by a polynomial: the same on every computer.
float DuelMatch::Phi(float x) {
    double a = std::abs(static_cast<double>(x)) / std::sqrt(2.0);
    double t = 1 / (1 + 0.3275911 * a);
    double p = 0.254829592 + t * (-0.284496736 + t * (1.421413741 + t * (-1.453152027 + t * 1.061405429)));
    double e = 1 - t * p * std::exp(-a * a);
    return static_cast<float>((1 + (x < 0 ? -e : e)) / 2);
}

float DuelMatch::WinChance(float m, float mu, float sigma) { return Phi((mu - m) / std::max(sigma, 0.01f)); }

float DuelMatch::ChanceAgainst(const DuelRec* run) {
    Estimate skill = Skill();
    return WinChance(Duel::AdjVant(run), skill.mu, skill.sigma);
}

float DuelMatch::Target() { return Target(Duel::Played(), Form(), DaysAway(), BackLeft()); }

float DuelMatch::Target(int played, const History& form, int daysAway, int backLeft) {
    // By the number of the coming duel, then by losses in a row.
    static constexpr std::array<int, 5> TENURE_TO = {1, 3, 5, 15, 30};
    static constexpr std::array<float, 6> TENURE = {0.9f, 0.8f, 0.75f, 0.7f, 0.65f, 0.6f};
    static constexpr std::array<float, 4> AFTER_LOSS = {0, 0.7f, 0.8f, 0.85f};

    size_t tenure = 0;
    while (tenure < TENURE_TO.size() && played + 1 > TENURE_TO[tenure]) tenure++;
    float target = TENURE[tenure];

    int losses = Streak(form, 'L');
    if (losses > 0)
        target = std::max(target, AFTER_LOSS[std::min(losses, 3)]);
    else if (Streak(form, 'W') >= ROLL && played + 1 >= BRAKE_FROM)
        target = std::min(target, WIN_BRAKE);

    if (daysAway >= BACK_DAYS)
        target = std::max(target, BACK[0]);
    else if (backLeft > 0)
        target = std::max(target, BACK[BACK.size() - std::min<size_t>(backLeft, BACK.size())]);
    return target;
}

bool DuelMatch::ReachBelow() {
    return Streak(Form(), 'L') >= REACH_LOSSES || Duel::Played() - Store::Int(PROMOTED, -(1 << 30)) < REACH_PROMOTED;
}

// --- Cities --------------------------------------------------------------------------------------------------------

static const std::map<int, float>& DistrictOffsets() {
    // clang-format off
    static const std::map<int, float> offsets = {
        {61394, 0.52f}, {69311, 0.32f}, {77230, 0.59f}, {132663, -0.71f}, {140582, -0.4f}, {148501, 0.65f},
        {156420, -0.47f}, {164339, -0.27f}, {166122, 0.09f}, {172258, 0.1f}, {174070, 0.3f}, {180177, -0.16f},
        {181987, 0.41f}, {188096, -0.11f}, {196015, -0.47f}, {237392, -0.82f}, {245311, 0.39f}, {253230, 0.97f},
        {261149, 0.28f}, {269068, 0.1f}, {270857, -0.06f}, {276987, -0.46f}, {278793, -1}, {284906, 0.71f},
        {286695, -0.85f}, {292825, -0.22f}, {300744, -0.53f}, {308663, -0.26f}, {342121, 0.58f}, {350040, -0.51f},
        {357959, -1.3f}, {365878, 0.05f}, {373797, -0.31f}, {375579, -0.44f}, {381716, -0.67f}, {383500, -0.47f},
        {389635, -0.41f}, {391421, -0.27f}, {397554, 0.44f}, {405473, -0.13f}, {429230, -0.07f}, {446850, 0.92f},
        {454769, 0.14f}, {462688, -0.49f}, {470607, 0.01f}, {478526, 0.94f}, {480310, -0.45f}, {486445, -0.05f},
        {488247, -0.22f}, {494364, 0.84f}, {496147, -0.08f}, {502283, 0.53f}, {510202, 0.39f}, {526040, 0.35f},
        {551579, 0.65f}, {559498, 0.52f}, {567417, 0.27f}, {575336, -0.59f}, {583255, -0.8f}, {585041, 0.67f},
        {591174, 0.07f}, {592959, 0.31f}, {599093, 0}, {600893, 0.24f}, {607012, -0.31f}, {630769, 0.45f},
        {656308, 0.25f}, {664227, -0.49f}, {672146, -0.01f}, {680065, 0.48f}, {687984, -0.63f}, {695903, -0.49f},
        {703822, 0.64f}, {711741, 0.49f}, {719660, 0.55f}, {735498, 0.26f}, {790931, -0.18f}, {798850, -0.31f},
    };
    // clang-format on
    return offsets;
}

float DuelMatch::Offset(int seed) {
    static constexpr std::array<float, 6> STYLE_OFFSET = {0.65f, 0.24f, -0.64f, -0.38f, -0.23f, 0.35f};
    auto known = DistrictOffsets().find(seed);
    return known != DistrictOffsets().end() ? known->second : STYLE_OFFSET[Duel::StyleOf(seed)];
}

// --- Candidates ----------------------------------------------------------------------------------------------------

std::function<float(float m)> DuelMatch::Ranker() {
    return [skill = Skill(), want = Target()](float m) {
        return std::abs(WinChance(m, skill.mu, skill.sigma) - want) + (skill.Fair(m) ? 0 : 1);
    };
}

std::vector<DuelMatch::Place> DuelMatch::OrderCandidates(const std::vector<Candidate>& candidates, int mine) {
    constexpr float ANY = std::numeric_limits<float>::max();
    float power = static_cast<float>(mine);
    float band = std::max(1.0f, 0.1f * power);
    const std::array<float, 4> windows = {band, std::max(3.0f, 0.25f * power), std::max(6.0f, 0.5f * power), ANY};

    using Group = std::vector<int>;
    Group fresh, stale;
    for (size_t i = 0; i < candidates.size(); i++) (candidates[i].stale ? stale : fresh).push_back(static_cast<int>(i));

    auto gap = [&](int i) { return std::abs(static_cast<float>(candidates[i].power) - power); };
    auto best = [&](const Group& group, float window) {
        float best = ANY;
        for (int i : group)
            if (gap(i) <= window) best = std::min(best, candidates[i].key);
        return best;
    };
    // Lower is better: a good fit, then an acceptable one; within each the fresh ones.
    auto rank = [&](const Group& group, bool isStale) {
        float key = best(group, ANY);
        return isStale + 4 * (key > GOOD_FIT) + 2 * (key >= 1);
    };
    std::vector<const Group*> groups;
    if (!fresh.empty()) groups.push_back(&fresh);
    if (!stale.empty())
        groups.insert(!fresh.empty() && rank(stale, true) >= rank(fresh, false) ? groups.end() : groups.begin(),
                      &stale);

    std::vector<Place> places;
    for (const Group* group : groups) {
        float window =
            *std::find_if(windows.begin(), windows.end() - 1, [&](float w) { return best(*group, w) <= GOOD_FIT; });
        std::vector<Place> within, beyond;
        for (int i : *group) {
            float cost = candidates[i].key + std::min(std::max(gap(i) - band, 0.0f), 30.0f) * POWER_COST;
            bool near = gap(i) <= window;
            (near ? within : beyond).push_back({i, cost, near && group == groups.front()});
        }
        for (std::vector<Place>* part : {&within, &beyond}) {
            std::stable_sort(part->begin(), part->end(),
                             [](const Place& a, const Place& b) { return a.cost < b.cost; });
            places.insert(places.end(), part->begin(), part->end());
        }
    }
    return places;
}

}  // namespace vantorel
