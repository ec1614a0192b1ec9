#!/usr/bin/env python3
"""Cross-checks our serialisation against protobuf's pure-Python implementation with real map
fields. Each input line is a type name and a message in hexadecimal; each output line is the message
as JSON, a tab, and its re-encoded bytes."""
import importlib
import json
import os
import pathlib
import re
import subprocess
import sys
import tempfile

os.environ['PROTOCOL_BUFFERS_PYTHON_IMPLEMENTATION'] = 'python'

from google.protobuf import json_format
from google.protobuf.descriptor import FieldDescriptor

SCHEMAS = ['records/PBData.proto', 'protocol/PBProtocol.proto']
ENTRY = re.compile(
    r'  message (\w+Entry) \{\n    optional (\S+) key = 1;\n    optional (\S+) value = 2;\n  \}\n')


def with_maps(schema):
    """The schema with protobuf's maps in place of our lists of entries."""
    for message in re.findall(r'message \w+ \{\n.*?\n\}\n', schema, re.S):
        changed = ENTRY.sub('', message)
        for entry, key, value in ENTRY.findall(message):
            changed = changed.replace(f'repeated {entry} ', f'map<{key}, {value}> ')
        schema = schema.replace(message, changed)
    return schema


def to_json(message):
    result = {}
    for field in message.DESCRIPTOR.fields:
        value = getattr(message, field.name)
        nested = field.type == FieldDescriptor.TYPE_MESSAGE
        if nested and field.message_type.GetOptions().map_entry:
            records = (field.message_type.fields_by_name['value'].type
                       == FieldDescriptor.TYPE_MESSAGE)
            value = {str(key): to_json(value[key]) if records else value[key] for key in value}
        elif field.label == FieldDescriptor.LABEL_REPEATED:
            value = [to_json(item) if nested else item for item in value]
        elif nested:
            value = to_json(value) if message.HasField(field.name) else None
        result[field.name[0].upper() + field.name[1:]] = value
    return result


def main():
    with tempfile.TemporaryDirectory() as folder:
        for schema in SCHEMAS:
            target = pathlib.Path(folder, schema)
            target.parent.mkdir(exist_ok=True)
            target.write_text(with_maps(pathlib.Path(schema).read_text()))
        subprocess.run(['protoc', '--python_out=.', *SCHEMAS], cwd=folder, check=True)
        sys.path.insert(0, folder)
        modules = {name.split('/')[0]: importlib.import_module(name[:-6].replace('/', '.') + '_pb2')
                   for name in SCHEMAS}
    for line in sys.stdin:
        name, data = line.rstrip('\n').split(' ')
        package, name = name.split('.')
        message = getattr(modules[package], name).FromString(bytes.fromhex(data))
        reencoded = json_format.ParseDict(json_format.MessageToDict(message), type(message)())
        print(json.dumps(to_json(message), separators=(',', ':')),
              reencoded.SerializeToString().hex(), sep='\t')


main()
