#pragma once

#include <vector>

template <class T>
using KyArray = std::vector<T>;

// Knots in rising order, each as often as its multiplicity.
using KyGeKnotVector = std::vector<double>;
