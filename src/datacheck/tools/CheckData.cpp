// Names what is wrong with the game's data, a line for each fault. Ends with 1 when there is any.
#include "datacheck/DataCheck.h"

#include <iostream>

int main() {
    const std::vector<std::string> faults = datacheck::faultsIn(ZOL_ASSETS "/content", ZOL_ASSETS "/data/resources");
    for (const std::string& fault : faults) std::cout << fault << '\n';
    std::cout << (faults.empty() ? "the data are sound" : std::to_string(faults.size()) + " faults") << '\n';
    return faults.empty() ? 0 : 1;
}
