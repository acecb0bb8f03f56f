/*
 * Builds 300 random graphs of features on blocks and compares the recreate order and the cycle
 * search with a plain search of its own. One feature depends on another when one of its unders is
 * a topol of the other. The outcomes are tallied by name and printed at the end, with details for
 * the first few graphs whose order differs.
 */
#include "features/FeatureCycles.h"
#include "features/FeatureSort.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "support/Interaction.h"
#include "support/KernelTest.h"
#include <iostream>
#include <random>
#include <functional>
using namespace VOVERAD019;
using K = KYMUtils;
class Scratch : public KernelTest { protected: const LiveInteraction interaction_{session}; };
TEST_F(Scratch, Graph) {
  std::map<std::string, int> stats; int shown = 0;
  for (unsigned seed = 0; seed < 300; ++seed) {
    // The seed fixes the sequence of draws, so a graph can be made again from the seed that is
    // printed.
    std::mt19937 g(seed); auto rnd = [&](int n) { return int(g() % n); };
    const int body = MakeBlock(); KernelTags faces; QORBody::FromTag(body).GetOwnFaces(&faces);
    auto& p = *interaction_->GetFeatureMultipleBodyParameters(body);
    // Keeps for each feature what the plain search needs, apart from the kernel's own data.
    const int n = 2 + rnd(5); KernelTags fs; std::map<int, std::pair<std::set<int>, std::set<int>>> def; // topols (not variational), unders
    for (int i = 0; i < n; ++i) {
      const bool vari = rnd(4) == 0; FeatureDefinition d; d.type = rnd(2) ? KYM::FeatureType::Rigid : KYM::FeatureType::Complex; d.identifier = 1 + i;
      // Sets drop a face drawn twice, so a feature ends up with one or two topols and none to two
      // unders.
      std::set<int> t, u; for (int k = 1 + rnd(2); k > 0; --k) t.insert(faces[rnd(6)]); for (int k = rnd(3); k > 0; --k) u.insert(faces[rnd(6)]);
      int l = 0; for (int f : t) { d.topols.push_back(f); d.labels.push_back(++l); if (vari) { d.variationalLabels.push_back(l); d.variationalRoles.push_back(KYM::Role::RemainsVariational); } }
      d.canonicalTopols = l; l = 0; for (int f : u) { d.unders.push_back(f); d.underLabels.push_back(++l); } d.canonicalUnders = l;
      // A variational feature is noted without topols, so nothing counts as depending on it.
      const int f = K::MakeFeature(p, d); fs.push_back(f); def[f] = {vari ? std::set<int>() : t, u};
    }
    // If f has face A as a topol and h has A as an under, h is in the result; f itself can be too.
    auto dependents = [&](int f) { std::set<int> r; for (int h : fs) for (int u : def[h].second) if (def[f].first.contains(u)) r.insert(h); return r; };
    std::set<int> inCycle; // reaches itself
    // The start is not marked as seen beforehand, so it turns up there just when a path leads back
    // to it.
    for (int s : fs) { std::set<int> seen; std::function<void(int)> go = [&](int f) { for (int h : dependents(f)) if (seen.insert(h).second) go(h); }; go(s); if (seen.contains(s)) inCycle.insert(s); }
    // Adds what depends on a cycle, directly or through others. Such features may be absent from
    // the sorted list without counting as missing.
    std::set<int> behind = inCycle; for (int s : inCycle) { std::function<void(int)> go = [&](int f) { for (int h : dependents(f)) if (behind.insert(h).second) go(h); }; go(s); }
    KernelTags sorted = fs; FeatureSort::SortFeaturesInRecreateOrder(interaction_, sorted);
    std::map<int, int> at; for (size_t i = 0; i < sorted.size(); ++i) at[sorted[i]] = int(i);
    // A feature has to come before its dependents, as far as both are in the list.
    bool order = true, complete = true; for (int f : fs) { if (!behind.contains(f) && !at.contains(f)) complete = false; if (at.contains(f)) for (int h : dependents(f)) if (at.contains(h) && at[h] < at[f]) order = false; }
    stats[std::string("order ") + (order ? "ok" : "BAD") + (complete ? " complete" : " MISSING") + (inCycle.empty() ? "" : " cyclic")]++;
    if ((!order || !complete) && shown++ < 6) { std::cout << "seed " << seed << " order " << order << " complete " << complete << " n " << n << "\n"; for (int f : fs) { std::cout << "  " << f << (at.contains(f) ? "@" + std::to_string(at[f]) : "-") << " t"; for (int t : def[f].first) std::cout << " " << t; std::cout << " u"; for (int t : def[f].second) std::cout << " " << t; std::cout << "\n"; } }
    KernelTags cycle; std::vector<KernelTags> through; QOR::ResultType r;
    const bool found = FindFeatureDependencyCycle(QOR::kNewestVersion, fs, FeatureDependency::ThroughTopols, p, cycle, through, &r);
    stats[found == !inCycle.empty() ? "cycle ok" : "cycle BAD"]++;
    // Each entry has to depend on the one after it: for a, b, c, a on b and b on c.
    if (found) { bool ok = true; for (size_t i = 0; i + 1 < cycle.size(); ++i) ok &= dependents(cycle[i + 1]).contains(cycle[i]); stats[ok ? "path ok" : "path BAD"]++; }
  }
  for (auto& [k, c] : stats) std::cout << k << ": " << c << "\n";
}
