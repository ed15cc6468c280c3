#pragma once
// Counted handles: copies share one object, which dies with the last of them.

#include <memory>

/// Makes its object on first use. Copying an empty one shares nothing: whoever hands one on calls
/// `EnsureCreated` first, else both sides end up with an object each.
template <class T>
class HANDLE_handle2 {
public:
    HANDLE_handle2() = default;
    explicit HANDLE_handle2(std::shared_ptr<T> object) : object_(std::move(object)) {}
    HANDLE_handle2(const HANDLE_handle2&) = default;
    HANDLE_handle2& operator=(const HANDLE_handle2&) = default;
    virtual ~HANDLE_handle2() = default;

    void EnsureCreated() {
        if (!object_)
            object_ = std::make_shared<T>();
    }
    T* Get() {
        EnsureCreated();
        return object_.get();
    }
    T* operator->() { return Get(); }
    T& operator*() { return *Get(); }
    bool IsEmpty() const { return !object_; }

private:
    std::shared_ptr<T> object_;
};

/// Stays empty until it is given an object, which may be of a derived class.
template <class T>
class HEAPHANDLE_handle2 {
public:
    HEAPHANDLE_handle2() = default;
    HEAPHANDLE_handle2(std::shared_ptr<T> object) : object_(std::move(object)) {}
    template <class Derived>
    HEAPHANDLE_handle2(std::unique_ptr<Derived> object) : object_(std::move(object)) {}

    T* Get() const { return object_.get(); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return bool(object_); }
    bool operator==(const HEAPHANDLE_handle2&) const = default; ///< the same object

private:
    std::shared_ptr<T> object_;
};
