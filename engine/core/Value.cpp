// YAML parsing and emitting with libyaml's event API.
#include "engine/core/Value.hpp"

#include <yaml.h>

#include <unordered_set>

namespace engine {

// Searches in order, so the first of several equal keys wins.
const Value* Value::Find(std::string_view name) const {
  for (const Value& item : items)
    if (item.key == name) return &item;
  return nullptr;
}

// The returned reference holds until the next entry is added to this node, which may move the
// existing ones.
Value& Value::Add(std::string name) {
  kind = kMap;
  items.emplace_back().key = std::move(name);
  return items.back();
}

void Report::Add(int line, const std::string& text) {
  lines.push_back((line > 0 ? file + ":" + std::to_string(line) : file) + ": " + text);
}

namespace {

/// Builds a Value tree from libyaml's events.
class Builder {
 public:
  explicit Builder(Value& root) : root_(root) {}

  // In a map, scalars alternate between key and value: the key waits in key_ until Append creates
  // the entry. For "a: 1", the first call stores "a" and the second appends an item with key "a"
  // and text "1". Outside a map, a scalar is a value at once.
  void Scalar(int line, std::string text) {
    if (InMap() && !haveKey_) {
      key_ = std::move(text);
      keyLine_ = line;
      haveKey_ = true;
    } else {
      Append(line, Value::kText).text = std::move(text);
    }
  }
  void Begin(int line, Value::Kind kind) { open_.push_back(&Append(line, kind)); }
  void End(Report& report) {
    // The views point into the items' keys, which stay put because this map is complete.
    std::unordered_set<std::string_view> keys;  // libyaml accepts duplicate keys silently
    if (InMap())
      for (const Value& item : open_.back()->items)
        if (!keys.insert(item.key).second) report.Add(item.line, "duplicate key '" + item.key + "'");
    open_.pop_back();
  }
  size_t Depth() const { return open_.size(); }

 private:
  bool InMap() const { return !open_.empty() && open_.back()->kind == Value::kMap; }

  Value& Append(int line, Value::Kind kind) {
    // Pointers to open ancestors stay valid, because only the innermost container grows.
    Value& value = open_.empty() ? root_ : open_.back()->items.emplace_back();
    value.kind = kind;
    // The new node isn't in open_ yet, so InMap still asks about its parent. An entry gets the
    // line of its key, since the value may start further down.
    value.line = InMap() ? keyLine_ : line;
    if (InMap()) value.key = std::move(key_);
    // Must be reset before the contents of a nested map arrive, whose first scalar is a key again.
    haveKey_ = false;
    return value;
  }

  Value& root_;
  std::vector<Value*> open_;
  std::string key_;
  int keyLine_ = 0;
  bool haveKey_ = false;
};

// Walks the tree depth first. yaml_emitter_emit takes over each event, so one variable serves for
// all of them and needs no deletion.
void Emit(yaml_emitter_t& out, const Value& value) {
  yaml_event_t event;
  auto text = [&](const std::string& scalar) {
    auto* bytes = reinterpret_cast<const yaml_char_t*>(scalar.data());
    // The two flags let the tag be left out in plain and in quoted style; libyaml chooses between
    // the styles.
    yaml_scalar_event_initialize(&event, nullptr, nullptr, bytes, static_cast<int>(scalar.size()), 1, 1,
                                 YAML_ANY_SCALAR_STYLE);
    yaml_emitter_emit(&out, &event);
  };
  if (value.kind == Value::kList) {
    yaml_sequence_start_event_initialize(&event, nullptr, nullptr, 1, YAML_FLOW_SEQUENCE_STYLE);
    yaml_emitter_emit(&out, &event);
    for (const Value& item : value.items) Emit(out, item);
    yaml_sequence_end_event_initialize(&event);
    yaml_emitter_emit(&out, &event);
  } else if (value.kind == Value::kMap) {
    yaml_mapping_start_event_initialize(&event, nullptr, nullptr, 1, YAML_BLOCK_MAPPING_STYLE);
    yaml_emitter_emit(&out, &event);
    for (const Value& item : value.items) {
      text(item.key);
      Emit(out, item);
    }
    yaml_mapping_end_event_initialize(&event);
    yaml_emitter_emit(&out, &event);
  } else {
    // A node of kind kNone ends up here too and is written as a scalar.
    text(value.text);
  }
}

}  // namespace

// Feeds events to the Builder until the stream ends, the syntax is wrong or the nesting is too
// deep. What was built so far is returned even then, so only the report tells of a failure.
Value ParseYaml(std::string_view text, Report& report) {
  Value root;
  Builder builder(root);
  yaml_parser_t parser;
  yaml_parser_initialize(&parser);
  yaml_parser_set_input_string(&parser, reinterpret_cast<const unsigned char*>(text.data()), text.size());
  for (yaml_event_type_t type = YAML_NO_EVENT; type != YAML_STREAM_END_EVENT;) {
    yaml_event_t event;
    if (!yaml_parser_parse(&parser, &event)) {
      // libyaml counts lines from 0, the report from 1.
      report.Add(static_cast<int>(parser.problem_mark.line) + 1, parser.problem);
      break;
    }
    type = event.type;
    const int line = static_cast<int>(event.start_mark.line) + 1;
    if (type == YAML_SCALAR_EVENT)
      builder.Scalar(line, {reinterpret_cast<const char*>(event.data.scalar.value), event.data.scalar.length});
    else if (type == YAML_SEQUENCE_START_EVENT)
      builder.Begin(line, Value::kList);
    else if (type == YAML_MAPPING_START_EVENT)
      builder.Begin(line, Value::kMap);
    else if (type == YAML_SEQUENCE_END_EVENT || type == YAML_MAPPING_END_EVENT)
      builder.End(report);
    else if (type == YAML_ALIAS_EVENT) {
      report.Add(line, "anchors and aliases are not supported; see 'use'");
      // An empty scalar takes the place of the alias, so that keys and values keep alternating in
      // a map.
      builder.Scalar(line, {});
    }
    // The Builder has its own copy of the text by now. Deleting comes before the depth check,
    // whose break would skip it.
    yaml_event_delete(&event);
    constexpr size_t kMaxDepth = 100;  // the tree is traversed recursively
    if (builder.Depth() > kMaxDepth) {
      report.Add(line, "lists and maps are nested too deeply");
      break;
    }
  }
  yaml_parser_delete(&parser);
  return root;
}

std::string ToYaml(const Value& value) {
  std::string text;
  yaml_emitter_t out;
  yaml_emitter_initialize(&out);
  // Without this, characters beyond ASCII would be written as escapes.
  yaml_emitter_set_unicode(&out, 1);
  // libyaml delivers its output in pieces; returning 1 reports success.
  yaml_emitter_set_output(
      &out,
      [](void* target, unsigned char* bytes, size_t size) {
        static_cast<std::string*>(target)->append(reinterpret_cast<char*>(bytes), size);
        return 1;
      },
      &text);
  yaml_event_t event;
  yaml_stream_start_event_initialize(&event, YAML_UTF8_ENCODING);
  yaml_emitter_emit(&out, &event);
  yaml_document_start_event_initialize(&event, nullptr, nullptr, nullptr, 1);
  yaml_emitter_emit(&out, &event);
  Emit(out, value);
  yaml_document_end_event_initialize(&event, 1);
  yaml_emitter_emit(&out, &event);
  yaml_stream_end_event_initialize(&event);
  yaml_emitter_emit(&out, &event);
  yaml_emitter_delete(&out);
  return text;
}

}  // namespace engine
