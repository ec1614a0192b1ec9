#!/usr/bin/python3
"""Sets the medal times and speeds of all race events in content/tables. After cars, drivers or a track have changed:

    ./lab laps > tools/driven_laps.csv && tools/set_medals.py

The measure of an event is what an average opponent does there in the cheapest car that it admits, without upgrades;
better cars and parts make its medals easier. A track that isn't built yet goes by its length and the car's top speed.
"""
import csv
import pathlib

TOOLS = pathlib.Path(__file__).resolve().parent
TABLES = TOOLS.parent / 'content/tables'

# By what share a medal may be slower than the measure, in the first chapter and in the last.
MEDALS = {'Gold': (0.08, 0.0), 'Silver': (0.16, 0.06), 'Bronze': (0.30, 0.16)}

# For tracks that nobody has driven.
STANDING_START = 4  # seconds that it costs
CORNERS = 0.5  # what remains of the top speed over a lap
LAST_STRAIGHT = 0.65  # and over the line


def read(path):
    with open(path, newline='', encoding='utf-8') as file:
        return list(csv.DictReader(file))


def by_id(table):
    return {row['ID']: row for row in read(TABLES / f'{table}.csv')}


def car_for(event, events, cars):
    """An event that admits any class is meant for the class that most of its chapter is raced with."""
    if event['SpecificVehicleID'] in cars:
        return cars[event['SpecificVehicleID']]
    classes = [row['VehicleClass'] for row in events if row['ChapterID'] == event['ChapterID'] and row['VehicleClass'] != '0']
    wanted = max(classes, key=classes.count) if event['VehicleClass'] == '0' else event['VehicleClass']
    return min((car for car in cars.values() if car['VehicleClass'] == wanted), key=lambda car: int(car['ConsumeItemAmount']))


def guess(length, top_speed):
    lap = length / (top_speed * CORNERS / 3.6)
    return {'FirstLap': lap + STANDING_START, 'NextLap': lap, 'LineSpeed': top_speed * LAST_STRAIGHT}


def main():
    tracks, cars, figures = by_id('LevelMapConfig'), by_id('VehicleConfig'), by_id('VehiclePerformanceConfig')
    driven = {(row['Track'], row['Car']): row for row in read(TOOLS / 'driven_laps.csv')}
    last_chapter = len(by_id('ChapterConfig'))
    path = TABLES / 'RaceEventConfig.csv'
    events = read(path)
    for event in events:
        mode, track, car = event['RaceMode'], tracks[event['LevelMapID']], car_for(event, events, cars)
        length, laps = float(track['MapDistancePerLap']), int(event['LapCount'])
        run = driven.get((track['PrefabName'], car['PrefabName'])) or guess(length, float(figures[car['ID']]['MaxSpeed']))
        time = float(run['FirstLap']) + (laps - 1) * float(run['NextLap'])
        speed = {'SpeedCamera': float(run['LineSpeed']), 'AverageSpeed': laps * length / time * 3.6}.get(mode)
        progress = (int(event['ChapterID']) - 1) / max(1, last_chapter - 1)
        for medal, (first, last) in MEDALS.items():
            factor = 1 + first + (last - first) * progress
            event[medal + 'MedalTime'] = round(time * factor) if mode == 'TimeTrial' else ''
            event[medal + 'MedalSpeed'] = round(speed / factor) if speed else ''

    with open(path, 'w', newline='', encoding='utf-8') as file:
        writer = csv.DictWriter(file, events[0].keys(), lineterminator='\n')
        writer.writeheader()
        writer.writerows(events)


if __name__ == '__main__':
    main()
