#pragma once

// How near two points (cm) or two unit vectors must be to count as equal.
class KyGeTol {
public:
  constexpr KyGeTol(double equalPoint = 1e-6, double equalVector = 1e-6)
      : m_equalPoint(equalPoint), m_equalVector(equalVector)
  {
  }

  double equalPoint() const { return m_equalPoint; }
  double equalVector() const { return m_equalVector; }

private:
  double m_equalPoint;
  double m_equalVector;
};

struct KyGeContext {
  // The tolerance of every test that is given none. Change it through a KyGeTolScope.
  static KyGeTol gTol;
};

// Puts another default tolerance in force until the end of the scope.
class KyGeTolScope {
public:
  explicit KyGeTolScope(KyGeTol const& tol) : m_before(KyGeContext::gTol) { KyGeContext::gTol = tol; }
  ~KyGeTolScope() { KyGeContext::gTol = m_before; }
  KyGeTolScope(KyGeTolScope const&) = delete;
  KyGeTolScope& operator=(KyGeTolScope const&) = delete;

private:
  KyGeTol m_before;
};
