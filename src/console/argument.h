#pragma once

#include "core/argument.h"
#include "sim/rng/rng_service.h"
#include "sim/rng/xoshiro128ss.h"
#include "sim/rules/rule_interpreter.h"

template <>
struct Argument<RuleResult> {
  static Value write(const RuleResult& result) { return result; }
};

// A generator is given by its snapshot.
template <>
struct Argument<Xoshiro128SS> {
  static bool read(const Value& plain, Xoshiro128SS& out) {
    return out.restore_state_hex(plain["state"], plain.integer("raw_draw_count"));
  }
  static Value write(const Xoshiro128SS& generator) { return generator.snapshot(); }
};

template <>
struct Argument<Xoshiro128SS*> {
  static Value write(const Xoshiro128SS* generator) {
    return generator ? generator->snapshot() : Value();
  }
};

// An RNG service is given as {run_seed, checkpoint}, the latter null while it has no streams.
template <>
struct Argument<RngService> {
  static bool read(const Value& plain, RngService& out) {
    const Value checkpoint = plain["checkpoint"];
    return (checkpoint.is_null() || out.import_state(checkpoint) == RngService::Status::kOk) &&
           (!checkpoint.is_null() || plain.text("run_seed").empty() ||
            out.configure_run_seed(plain.text("run_seed")) == RngService::Status::kOk);
  }
  static Value write(const RngService& service) {
    const Value checkpoint = service.export_state();
    return Object{{"run_seed", service.get_run_seed()},
                  {"checkpoint", checkpoint["streams"].empty() ? Value() : checkpoint}};
  }
};

template <>
struct Argument<RngService::Status> {
  static Value write(RngService::Status status) {
    static constexpr const char* kNames[] = {"ok", "invalid parameter", "already in use",
                                             "unrecognised", "corrupt"};
    return kNames[static_cast<int>(status)];
  }
};
