"""Builds a drivable car's templates from its attachment points and settings: build.py NAME ENGINE

settings.yaml holds the car's character: `grip`, how many g its front and rear tyres hold in a bend;
`traction`, how much more of that they have along the road; and fields of its QVC_VehicleSettings,
as naturalFrequency: that of the suspension. Its finalRatio sets its place in the price ladder
(`./lab targets cars`); the performance table's ZeroTo60 must then say what `./lab drive`
measures."""
import math
import pathlib
import sys

import yaml

from cabin import add_cabin
from yaml_style import Flow, Line, Writer

CARS = pathlib.Path('content/cars')
GRAVITY = 9.81
GRIP = .9  # of a tyre's load, that gives a car a grip of 1 g
# Slip in m/s where a tyre holds, grips best and only slides.
ALONG, ASIDE = (.3, 1.2, 2.5), (.5, 3, 4.5)
# Driven rear tyres slip a little and so hold less; front tyres that hold fast would keep such a car
# in a gentle turn.
FRONT_ASIDE = (.15,) + ASIDE[1:]
# Metres that a wheel hangs down from its middle place; share of twice that with a loose spring.
TRAVEL, RELAXED = .15, .35
ROLLING = .035  # g with which tyres and gears slow a car that rolls
AIR = .12  # N of drag at 1 m/s for each m² of width times height
KINGPIN = .05  # m inside of a steered wheel's middle
SIDES = ('FL', 'FR', 'RL', 'RR')
# Where a driver's sensors sit: shares of the half width, and of the way from the middle to the
# front or the rear.
SENSORS = {
    'FrontCenterObstacle': (.3, 1), 'FrontCenterVehicle': (.3, 1), 'FrontOblique': (.9, .97),
    'FrontParallelShort': (.95, .97), 'FrontParallelLong': (.95, .97), 'SideFrontFwd': (1, .85),
    'SideFront': (1, .6), 'SideCenter': (1, 0), 'SideRear': (1, -.75), 'OffRoad': (1.35, 1.2),
}


def tyre(load, grip, slips):
    """The friction curve of a tyre that carries so many kg: forces in N over slip in m/s."""
    peak = round(load * GRAVITY * grip * GRIP)
    return Flow(staticSlip=slips[0], extremumSlip=slips[1], extremumValue=peak,
                asymptoteSlip=slips[2], asymptoteValue=round(peak * .92), stiffness=1)


def axle(end, wheel, load, grip, traction):
    """What the settings keep for the front and for the rear."""
    low, high = end.lower(), end.capitalize()
    friction = ROLLING * load * GRAVITY / (2 * math.pi * wheel['radius'])
    return {
        low + '_Suspension_Radius': wheel['radius'],
        low + '_Suspension_BorderRadius': wheel['radius'],
        low + '_Suspension_Width': wheel['width'],
        low + '_wheelFriction': round(friction, 1),
        low + '_QVSSuspension_Distance': TRAVEL,
        low + '_BuiltinSuspension_Distance': TRAVEL,
        low + '_QVSSuspension_Spring_TargetPosition': RELAXED,
        'qvs%sForwardWheelFrictionCurve' % high: tyre(load, grip * traction, ALONG),
        'qvs%sSidewaysWheelFrictionCurve' % high: tyre(load, grip,
                                                       FRONT_ASIDE if low == 'front' else ASIDE),
    }


def mounts(wheels, drop):
    """Where the wheels hang, and what the front ones swing around."""
    made = {}
    for side in SIDES:
        x, y, z = wheels[side]['at']
        y = round(y + drop, 3)
        made['/' + side] = Flow(position=Line([x, y, z]))
        if side.startswith('F'):
            made['/' + side]['QVC_Wheel'] = Flow(pivot='Wheel Colliders/%s pivot' % side)
            kingpin = round(x - math.copysign(KINGPIN, x), 3)
            made['/%s pivot' % side] = Flow(position=Line([kingpin, y, z]))
    return made


def lamps(points):
    """A lamp for each light that shines from a place."""
    effects = 'Prefabs/GameSystem/Effects/'
    made = {}

    def add(name, light, end, at):
        made['/' + name] = Flow(use=effects + end + 'Lamp', light=light, position=Line(at))

    for place, end, lights in (('front', 'Front', ('lowBeam', 'highBeam', 'frontParking')),
                               ('brake', 'Rear', ('brake', 'rearParking')),
                               ('reverse', 'Rear', ('reverse',))):
        for light in lights:
            for i, at in enumerate(points['lamps'][place]):
                add('%s %d' % (light, i + 1), light, end, at)
        for side, sign in (('Left', -1), ('Right', 1)):
            outer = [at for at in points['lamps'][place] if at[0] * sign > .3]
            if outer and place != 'reverse':
                add('turn' + end + side, 'turn' + end + side, end, outer[0])
    if points['lamps']['front']:
        at = points['lamps']['front'][0]
        made['/Beam'] = Flow(use=effects + 'Beam',
                             position=Line([0, round(at[1] + 1.2, 3), round(at[2] + .1, 3)]))
    return made


# What glows in which lights, by the model's objects.
GLASSES = {'front': ['lowBeam', 'highBeam', 'frontParking'], 'brake': ['brake', 'rearParking'],
           'reverse': ['reverse']}


def plate(points):
    """The number plate's letters lie just above it. A formula car has none."""
    if 'plate' not in points:
        return {}
    at, towards = points['plate']['at'], points['plate']['towards']
    position = Line(round(a + .003 * t, 3) for a, t in zip(at, towards))
    pitch = round(math.degrees(math.asin(towards[1])), 1)
    return {'/plate': {'LicensePlateText': Flow(anchor='Chassis/plate/Number'),
                       '/Number': Flow(position=position, rotation=Line([pitch, 0, 0]))}}


def glows(points):
    """The headlamps' glow in a race. Brake and reverse lamps follow the controller by
    themselves."""
    lamps = {'/%d' % i: Flow(position=Line(at), LensFlare=Flow(brightness=.45, size=.4))
             for i, at in enumerate(points['lamps']['front'])}
    return {'VehicleLightPart': Flow(FrontLights=Line('Chassis/Glows' + name for name in lamps)),
            **lamps}


def strike_height(hulls):
    """Where a wall strikes the nose. With its centre of mass there a car stops upright, instead of
    climbing the wall. Bends don't change: where the tyres push is set as seen from that centre."""
    corners = [corner for hull in hulls.values() for corner in hull]
    nose = [y for _, y, z in corners if z > max(corner[2] for corner in corners) - .12]
    return round((min(nose) + max(nose)) / 2 - .07, 3)


def car(name, engine, points, settings):
    mass, wheels, centre = points['mass'], points['wheels'], points['centre_of_mass']
    front, rear = wheels['FR']['at'][2], wheels['RR']['at'][2]
    on_front = mass / 2 * (centre[2] - rear) / (front - rear)
    centre[1] = strike_height(points['hulls'])
    grips, traction = settings.pop('grip'), settings.pop('traction', 1.4)
    # How far a wheel hangs below its mount while the car rests. The rays beside the lowest one
    # carry, too.
    drop = 2 * TRAVEL * (1 - RELAXED) - GRAVITY / settings['naturalFrequency'] ** 2 - .036
    own = {**axle('front', wheels['FR'], on_front, grips[0], traction),
           **axle('rear', wheels['RR'], mass / 2 - on_front, grips[1], traction),
           'vehicleFrictionForceAmount': round(AIR * points['size'][0] * points['size'][1], 3),
           **settings}
    template = {
        'use': Line(['Prefabs/GameSystem/Vehicle', 'Prefabs/GameSystem/CarSound',
                     'Prefabs/GameSystem/VehicleView']),
        'engine': engine,
        'Body': Flow(mass=mass),
        'QVC_Main': {
            'wheelMeshes': Line('Chassis/wheel_' + side for side in SIDES),
            'calipersMeshes': Line('Chassis/caliper_' + side for side in SIDES),
            'trSteeringWheel': 'Chassis/steering_wheel',
            'qvcVS': own,
        },
        '/Vehicle COM': Flow(position=Line(centre)),
        '/Chassis': {
            'Model': Flow(file='Cars/%s/%s' % (name, name)),
            'OpponentModel': Flow(file='Cars/%s/%s_light' % (name, name)),
            '/body': {'MeshMaterials': {}},
            **{'/lamp_' + lamp: {'LampMesh': Flow(lights=Line(lights))}
               for lamp, lights in GLASSES.items() if points['lamps'][lamp]},
            '/Lamps': lamps(points),
            '/Glows': glows(points),
            **plate(points),
            '/Exhausts': {'/%d' % i: Flow(use='Prefabs/GameSystem/Effects/Exhaust', index=i,
                                          position=Line(at))
                          for i, at in enumerate(points['exhausts'])},
            '/pivot': {'/Chassis COM': Flow(position=Line([centre[0], round(centre[1] + .5, 3),
                                                           centre[2]]))},
        },
        '/Wheel Colliders': mounts(wheels, drop),
    }
    ends = [edge(corner[2] for hull in points['hulls'].values() for corner in hull)
            for edge in (min, max)]
    # Open wheels stand far outside the body.
    width = points['size'][0] * (.6 if 'arms' in points else 1)
    template['ContactShadow'] = Flow(size=Line([width, points['size'][2]]),
                                     centre=round(sum(ends) / 2, 3))
    add_cabin(template, name, points)
    for hull, corners in points['hulls'].items():
        points_of_hull = [Line(corner) for corner in corners]
        template['/Hull ' + hull] = {'MeshCollider': {'points': points_of_hull}}
    return template


def race_car(name, points):
    """The same car with a driver, whose sensors sit on its body,
    and seen by others as a box around it."""
    corners = [corner for hull in points['hulls'].values() for corner in hull]
    low, high = [[edge(corner[axis] for corner in corners) for axis in range(3)]
                 for edge in (min, max)]

    def place(side, aside, along):
        end = high if along > 0 else low
        return Flow(position=Line([round(side * aside * high[0], 3), 0,
                                   round(abs(along) * end[2], 3)]))

    return {
        'use': Line(['Prefabs/GameSystem/QVCVehicle/' + name, 'Prefabs/GameSystem/AIDriver']),
        '/RayCastPivot': {'/' + sensor + letter: place(side, *at) for sensor, at in SENSORS.items()
                          for letter, side in (('L', -1), ('R', 1))},
        '/Trigger Collider 1': {'BoxCollider': Flow(
            centre=Line([0, .6, round((low[2] + high[2]) / 2, 3)]),
            size=Line([round(2 * high[0], 3), .9, round(high[2] - low[2], 3)]))},
    }


def main():
    name, engine = sys.argv[1:]
    folder = CARS / name
    points, settings = (yaml.safe_load((folder / file).read_text())
                        for file in ('points.yaml', 'settings.yaml'))
    head = ('# Built by tools/content/build.py vehicles/%s from points.yaml, settings.yaml and the '
            'vehicle table: change those.\n') % name
    for file, template in (('car.yaml', car(name, engine, points, settings)),
                           ('race_car.yaml', race_car(name, points))):
        text = yaml.dump(template, Dumper=Writer, sort_keys=False, width=118)
        (folder / file).write_text(head + text)


if __name__ == '__main__':
    main()
