/*
 * Picks the list sizes for the hash map: 72 primes built once on first use, then a search by trial
 * division beyond them.
 */
#include "minigames/games/aim_duel_arena/ambrosk/SerializableDictionary.h"

namespace Ambrosk {

constexpr int LargestSize = 0x7feffffd;

const List<int>& PrimeHelper::Primes() {
    static const List<int> all = [] {
        List<int> primes{3, 7, 11, 17, 23, 29, 37, 47, 59, 71, 89, 107, 131, 163, 197, 239, 293, 353, 431, 521, 631, 761, 919, 1103};
        // After 1103 the search starts at 1323 and stops at 1327.
        while (primes.count() < 72) {  // each a fifth above the one before
            int next = int(int64_t(primes.Last()) * 6 / 5);
            while (!IsPrime(next)) ++next;
            primes.Add(next);
        }
        return primes;
    }();
    return all;
}

bool PrimeHelper::IsPrime(int candidate) {
    if (candidate % 2 == 0) return candidate == 2;
    for (int64_t divisor = 3; divisor * divisor <= candidate; divisor += 2)
        if (candidate % divisor == 0) return false;
    return candidate > 1;
}

int PrimeHelper::GetPrime(int min) {
    if (min < 0) throw Error("min < 0");
    for (int prime : Primes())
        if (prime >= min) return prime;
    // Setting the lowest bit starts the search at an odd number, since no larger even one is
    // prime.
    for (int i = min | 1; i < std::numeric_limits<int>::max(); i += 2)
        if (IsPrime(i) && (i - 1) % 101 != 0) return i;
    return min;
}

int PrimeHelper::ExpandPrime(int oldSize) {
    const int64_t twice = int64_t(oldSize) * 2;
    // Doubling in 64 bits keeps the product from overflowing before it is compared with the cap. A
    // size of 3 gives 6, hence 7.
    return twice > LargestSize && oldSize < LargestSize ? LargestSize : GetPrime(int(twice));
}

}
