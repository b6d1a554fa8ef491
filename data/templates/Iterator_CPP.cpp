// The numbers from the first to the last, for "for (int number : Range(1, 3))".
class Range {
 public:
  class Iterator {
   public:
    explicit Iterator(int value) : value_(value) {}
    int operator*() const { return value_; }
    Iterator& operator++() {
      ++value_;
      return *this;
    }
    bool operator!=(const Iterator& other) const { return value_ != other.value_; }

   private:
    int value_;
  };

  Range(int first, int last) : first_(first), last_(last) {}
  Iterator begin() const { return Iterator(first_); }
  Iterator end() const { return Iterator(last_ + 1); }

 private:
  int first_, last_;
};
