#!/usr/bin/python3
"""Sets the medal times and speeds of all race events in content/tables, from driven laps where there are any, else from
the length of the track and the speed of the cars.

tools/driven_laps.csv holds for tracks (PrefabName) and classes the LapTime in seconds: the median best lap of
computer-driven cars without upgrades, from `./lab race TRACK --class N --cars 6 --laps 2`. Measure again when cars,
drivers or a track have changed.
"""
import csv
import pathlib

TOOLS = pathlib.Path(__file__).resolve().parent
TABLES = TOOLS.parent / 'content/tables'
STANDING_START = 4  # seconds that it costs
CORNERS = 0.45  # what remains of the top speed over a lap
LAST_STRAIGHT = 0.75  # and over the line

# How much slower than the computer's lap a medal may be, for the first chapter. Gold tightens by a hundredth a chapter.
MEDALS = {'Gold': 0.10, 'Silver': 0.18, 'Bronze': 0.32}


def read(path):
    with open(path, newline='', encoding='utf-8') as file:
        return list(csv.DictReader(file))


def main():
    tracks = {row['ID']: row for row in read(TABLES / 'LevelMapConfig.csv')}
    classes = {row['ID']: row['VehicleClass'] for row in read(TABLES / 'VehicleConfig.csv')}
    speeds = {}
    for row in read(TABLES / 'VehiclePerformanceConfig.csv'):
        speeds.setdefault(classes[row['ID']], []).append(float(row['MaxSpeed']))
    driven = {(row['PrefabName'], row['VehicleClass']): row for row in read(TOOLS / 'driven_laps.csv')}

    path = TABLES / 'RaceEventConfig.csv'
    events = read(path)
    for event in events:
        if event['RaceMode'] == 'ChampionShip':
            continue
        track = tracks[event['LevelMapID']]
        length = float(track['MapDistancePerLap'])
        top_speed = sum(speeds[event['VehicleClass']]) / len(speeds[event['VehicleClass']])
        lap = driven.get((track['PrefabName'], event['VehicleClass']), {})
        lap_time = float(lap.get('LapTime', length / (top_speed * CORNERS / 3.6)))
        finish_speed = top_speed * LAST_STRAIGHT
        laps = int(event['LapCount'])
        time = laps * lap_time + STANDING_START
        for medal, slower in MEDALS.items():
            factor = 1 + slower - 0.01 * (int(event['ChapterID']) - 1)
            timed = event['RaceMode'] == 'TimeTrial'
            speed = finish_speed if event['RaceMode'] == 'SpeedCamera' else laps * length / time * 3.6
            event[medal + 'MedalTime'] = round(time * factor) if timed else ''
            event[medal + 'MedalSpeed'] = '' if timed else round(speed / factor)

    with open(path, 'w', newline='', encoding='utf-8') as file:
        writer = csv.DictWriter(file, events[0].keys(), lineterminator='\n')
        writer.writeheader()
        writer.writerows(events)


main()
