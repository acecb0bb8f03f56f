#pragma once

#include <functional>
#include <string>
#include <vector>

// Ends this process, and any that it starts, once it has computed for so long: then it hangs. Waiting for a processor
// does not count.
void LimitProcessorTime(int seconds);

// Shares work out to processes, which leave this one as it is. What they report, and how one ended, fails the test.
void InProcesses(const std::function<void(int share, int shares)>& work);

template <class Item>
void InProcesses(const std::vector<Item>& items, const std::function<void(const std::vector<Item>& share)>& work) {
  InProcesses([&](int share, int shares) {
    std::vector<Item> own;
    for (std::size_t i = share; i < items.size(); i += shares) own.push_back(items[i]);
    work(own);
  });
}

// Does the work in one process, which leaves this one as it is, and answers what it tells.
std::string InProcess(const std::function<std::string()>& work);
