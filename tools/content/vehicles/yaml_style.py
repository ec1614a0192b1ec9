"""Compact YAML: lists and maps that are written in one line, and no anchors."""
import yaml


class Line(list):
    """Written in one line."""


class Flow(dict):
    """Written in one line, too."""


class Writer(yaml.SafeDumper):
    def ignore_aliases(self, data):
        return True


def represent_line(writer, items):
    return writer.represent_sequence('tag:yaml.org,2002:seq', items, flow_style=True)


def represent_flow(writer, fields):
    return writer.represent_mapping('tag:yaml.org,2002:map', fields, flow_style=True)


Writer.add_representer(Line, represent_line)
Writer.add_representer(Flow, represent_flow)
