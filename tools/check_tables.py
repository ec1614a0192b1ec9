#!/usr/bin/env python3
"""Decodes the compiled tables with protoc and compares every cell with its source, maps entry by
entry: tools/check_tables.py PROTOC FOLDER. It shares no code with the compiler."""
import ast
import csv
import hashlib
import math
import pathlib
import re
import subprocess
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
ENUMERATIONS = {
    name: dict(re.findall(r'(\w+) = (\d+)', values))
    for name, values in re.findall(r'ENUMERATION\((\w+),([^)]+)\)',
                                   (ROOT / 'records/Enumerations.hpp').read_text())}


def decode(protoc, table, data):
    """The rows of a file: for each column the values that it holds, those of a map as key, value,
    key, value."""
    text = subprocess.run([protoc, f'--decode=records.{table}List', 'records/Tables.proto'],
                          input=data, cwd=ROOT, stdout=subprocess.PIPE, check=True).stdout.decode()
    rows = []
    for line in text.splitlines():
        if line == 'List {':
            rows.append({})
        elif found := re.match(r'  (\w+)', line):
            values = rows[-1].setdefault(found[1], [])
        if found := re.fullmatch(r' +\w+: (.*)', line):
            values.append(found[1])
    return rows


def same(column, cell, values):
    if values and values[0].startswith('"'):
        return ast.literal_eval('b' + values[0]).decode() == cell
    numbers = {'true': 1, 'false': 0, **ENUMERATIONS.get(column, {})}

    def parse(words):
        return [float(numbers.get(word.lower(), numbers.get(word, word))) for word in words] or [0]

    wanted, found = parse(cell.replace(':', ' ').split()), parse(values)
    return len(wanted) == len(found) and all(math.isclose(a, b, rel_tol=1e-7)
                                             for a, b in zip(wanted, found))


def main(protoc, folder):
    sources, faults, cells = sorted((ROOT / 'content/tables').glob('*.csv')), [], 0
    for source in sources:
        table = source.stem
        compiled = pathlib.Path(folder, hashlib.md5(table.encode()).hexdigest() + '.bytes')
        rows = decode(protoc, table, compiled.read_bytes())
        with open(source, newline='', encoding='utf-8-sig') as file:
            written = [row for row in csv.DictReader(file) if any(row.values())]
        if len(rows) != len(written):
            faults.append(f'{table}: {len(rows)} rows instead of {len(written)}')
        for row, wanted in zip(rows, written):
            cells += len(wanted)
            for column, cell in wanted.items():
                if column and not same(column, cell, row.get(column, [])):
                    faults.append(f'{table}, row {wanted["ID"]}, column {column}: '
                                  f'{row.get(column)} instead of {cell}')
    print('\n'.join(faults)
          or f'{len(sources)} tables with {cells} cells read as they were written')
    return bool(faults) or not sources


if __name__ == '__main__':
    sys.exit(main(*sys.argv[1:]))
