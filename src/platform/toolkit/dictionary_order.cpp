#include "platform/dictionary_order.h"

#include <QCollator>
#include <algorithm>
#include <numeric>

#include "platform/toolkit/native.h"

static QCollatorSortKey KeyOf(const std::string& text) {
  static QCollator order;  // takes long to make
  const QLocale system = QLocale::system().collation(), locale = system == QLocale::c() ? QLocale("en_US") : system;
  if (order.locale() != locale) order.setLocale(locale);
  return order.sortKey(ToQt(text));
}

std::vector<long> DictionaryPlaces(const std::vector<std::string>& texts) {
  std::vector<QCollatorSortKey> keys;
  for (const std::string& text : texts) keys.push_back(KeyOf(text));
  std::vector<size_t> sorted(texts.size());
  std::iota(sorted.begin(), sorted.end(), 0);
  std::ranges::sort(sorted, [&](size_t a, size_t b) { return keys[a] < keys[b]; });
  std::vector<long> places(texts.size());
  for (size_t i = 1; i < sorted.size(); ++i)
    places[sorted[i]] = places[sorted[i - 1]] + (keys[sorted[i - 1]] < keys[sorted[i]]);
  return places;
}
