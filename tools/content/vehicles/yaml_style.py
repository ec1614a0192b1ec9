"""Compact YAML: lists and maps that are written in one line, and no anchors."""
import yaml


class Line(list):
    """Written in one line."""


class Flow(dict):
    """Written in one line, too."""


class Writer(yaml.SafeDumper):
    def ignore_aliases(self, data):
        return True


Writer.add_representer(Line, lambda w,
                       v: w.represent_sequence('tag:yaml.org,2002:seq', v, flow_style=True))
Writer.add_representer(Flow, lambda w,
                       v: w.represent_mapping('tag:yaml.org,2002:map', v, flow_style=True))
