"""What a car's template gets from its cabin's points: driver, instruments, mirror,
cameras and moving suspension."""
import math

from yaml_style import Flow, Line

PARTS = 'Prefabs/GameSystem/Cabin/'
# The driver's model (tools/content/rigs/driver.py), from between his hips:
HEAD = (0, .483, -.096)  # the head bone
EYE_HEIGHT = .59
HEADROOM = .03  # m that his eyes stay below the highest possible eye point
# Degrees, clockwise from the top, as painted by tools/content/cars/swatches.py.
DIAL_SWEEP, DIAL_START = 260, -130
# The scales of the fuel and heat gauges, from tools/content/race/signs.py.
GAUGE_SWEEP, GAUGE_START = 160, -80
FULL_TANK, HOTTEST = 50, 160  # litres and degrees Celsius at the ends of their scales
PADDLES_FROM_GEARS = 7
SEAT_PITCH = 7  # degrees that the seat view looks down


def vector(point, x=0, y=0, z=0):
    return Line(round(a + b, 3) + 0. for a, b in zip(point, (x, y, z)))


def hips(points):
    """Under a low roof the driver sits deeper in the cushion."""
    x, y, z = points['seat']
    lowest = points['cabin']['floor'] + .07
    return [x, max(min(y + .02, points['cameras']['driver'][1] - HEADROOM - EYE_HEIGHT), lowest),
            z + .04]


def seat_camera(points):
    """Behind and below the eyes, so that the view includes wheel, hands and dials."""
    x, y, z = points['cameras']['driver']
    return vector([x, min(y, points['steering_wheel'][1] + .35), z - .12])


def driver(points):
    cabin, hip = points['cabin'], hips(points)
    has_footwell = 'gear_lever' in cabin  # a single-seater's legs lie stretched out in its nose
    ankles = ([hip[0], cabin['floor'] + .14, hip[2] + .72] if has_footwell
              else vector(hip, y=.11, z=.80))
    spread = .1 if has_footwell else .05
    targets = {
        'Avatar idle': vector(hip), 'Look at': vector(hip, y=EYE_HEIGHT - .2, z=10),
        'Left foot idle': vector(ankles, -1.2 * spread, z=-.03),
        'Right foot idle': vector(ankles, .6 * spread, z=-.03),
        'Clutch': vector(ankles, -.8 * spread), 'Brake': vector(ankles, .1 * spread),
        'Throttle': vector(ankles, spread),
        'Hand shift': vector(cabin.get('gear_lever', points['steering_wheel']), y=.025, z=-.075),
    }
    for side, sign in (('Left', -1), ('Right', 1)):
        targets[side + ' knee'] = vector(hip, sign * 1.5 * spread, .5, .45)
        targets[side + ' elbow'] = vector(hip, sign * (.34 if has_footwell else .2), -.1, .1)
    rig = {'use': PARTS + 'Driver',
           '/Targets': {'/' + name: Flow(position=at) for name, at in targets.items()},
           '/Driver': {'/Holder': Flow(position=vector(hip))},
           '/Pedals': {'/' + name: Flow(position=targets[name])
                       for name in ('Clutch', 'Brake', 'Throttle')}}
    if not cabin['open']:
        rig['PlayerOnly'] = {}
    return rig


def cameras(points):
    mount = dict(addConfigurableJoint=False, cameraClippingPlanesFar=3000)
    outside = dict(mount, fov=58, checkObstacles=False)
    seat = dict(mount, fov=56, cameraClippingPlanesNear=.08,
                insideCamera=not points['cabin']['open'], showHelmet=False,
                moveCameraWithHelmet=True)
    bonnet = points['cameras']['bonnet']
    if 'gear_lever' not in points['cabin']:  # a single-seater carries it above the air intake
        bonnet = [0, points['size'][1] + .12, points['seat'][2] - .3]
    return {
        '/First person': {'/Seat': {'position': seat_camera(points),
                                    'rotation': Line([SEAT_PITCH, 0, 0]),
                                    'QVS_FirstPersonCamera': Flow(seat)}},
        '/External fixed': {
            '/' + name: {'position': vector(at), 'QVS_ExternalFixedCamera': Flow(outside)}
            for name, at in (('Bonnet', bonnet), ('Nose', points['cameras']['nose']))},
    }


def connector(part, body_joint, wheel_joint, inner, outer):
    """A part of 1 m, stretched from a point on the body to one on the wheel."""
    span = [a - b for a, b in zip(inner, outer)]
    length = math.dist(inner, outer)
    angles = [-math.degrees(math.asin(span[1] / length)),
              math.degrees(math.atan2(span[0], span[2])), 0]
    return {'Model': Flow(file='Models/CarParts/' + part),
            'position': vector([(a + b) / 2 for a, b in zip(inner, outer)]),
            'rotation': vector(angles), 'scale': vector([1, 1, length]),
            'QVC_BoneConnector': Flow(joint1=body_joint, joint2=wheel_joint, deformation=True,
                                      upwardsIndex=2, springDirectionDeformation='Z',
                                      originaRelativeDistance=round(length, 3))}


def suspension(points):
    """Children of the chassis. The outer joints ride on the brake calipers,
    which follow the hubs but don't spin."""
    parts, made = {}, {}
    for kind, model in (('arms', 'SuspensionArm'), ('springs', 'SuspensionSpring')):
        for i, row in enumerate(points.get(kind, [])):
            for letter, sign in (('L', -1), ('R', 1)):
                inner, outer = [sign * row[0], *row[1:3]], [sign * row[3], *row[4:]]
                corner = ('F' if outer[2] > 0 else 'R') + letter
                name = '%s %d%s' % (kind[:-1], i, letter)
                wheel, front = points['wheels'][corner], points['wheels']['FR']
                scale = [wheel['width'] / front['width'], *[wheel['radius'] / front['radius']] * 2]
                on_caliper = vector([(a - b) / s for a, b, s in zip(outer, wheel['at'], scale)])
                made.setdefault('/caliper_' + corner, {})['/' + name] = Flow(position=on_caliper)
                parts['/%s joint' % name] = Flow(position=vector(inner))
                joints = ('Chassis/Suspension/%s joint' % name,
                          'Chassis/caliper_%s/%s' % (corner, name))
                parts['/' + name] = connector(model, *joints, inner, outer)
    return {**made, '/arms': 'none', '/Suspension': parts} if parts else {}


def add_cabin(template, name, points):
    cabin, main, chassis = points['cabin'], template['QVC_Main'], template['/Chassis']
    settings = main['qvcVS']
    chassis['/Crew'] = driver(points)
    chassis['/pivot']['/Cameras'] = cameras(points)
    chassis['/steering_wheel'] = {'/Grips': Flow(use=PARTS + 'Grips',
                                                 steerRadius=cabin['wheel_radius'])}
    main.update(qvc_driver='Chassis/Crew/Driver', qvc_DriverJoint='Chassis/Crew/Driver/Holder')
    head = [a + b for a, b in zip(hips(points), HEAD)]
    settings.update(
        attachDriverCameraToHeadOffset=vector([a - b for a, b in zip(seat_camera(points), head)]),
        shiftHandSteerButtons=settings.get('numberOfGears', 6) >= PADDLES_FROM_GEARS,
        RPM_Needle_StartAngle=DIAL_START,
        RPM_Needle_Factor=round(DIAL_SWEEP * 10 / cabin['max_rpm'], 4),
        Speed_Needle_StartAngle=DIAL_START,
        Speed_Needle_Factor=round(DIAL_SWEEP / cabin['max_speed'], 4),
        Fuel_Needle_StartAngle=GAUGE_START, Fuel_Needle_Factor=GAUGE_SWEEP / FULL_TANK,
        Heat_Needle_StartAngle=GAUGE_START, Heat_Needle_Factor=GAUGE_SWEEP / HOTTEST)

    face = dict(use=PARTS + 'Dials', face='Cars/%s/dials' % name)
    if 'dials' in cabin:
        dials = 'Chassis/Dials'
        chassis['/Dials'] = Flow(face, position=vector(cabin['dials']), rotation=Line([11.3, 0, 0]))
    else:
        dials = 'Chassis/steering_wheel/Dials'
        chassis['/steering_wheel']['/Dials'] = Flow(face, position=Line([0, .033, -.016]),
                                                    scale=Line([.5, .5, .5]))
        settings.update(steeringWheelAngleMultiplier=.45, leftHandZAngle=4,
                        leftHandRadiusCorrection=.034)
    main['dashboard'] = dict(trInternalNeedleDisplay=dials + '/Live',
                             trRPM_Needle=dials + '/Live/RPM', trSpeed_Needle=dials + '/Live/Speed',
                             trFuel_Needle=dials + '/Live/Fuel', trHeat_Needle=dials + '/Live/Heat',
                             trLedContainer=dials + '/Live/Shift lights',
                             txtCurrent_Gear=Line([dials + '/Live/Gear']))
    if 'mirror' in cabin:
        main['centerMirror'] = 'Chassis/Mirror/Live'
        chassis['/Mirror'] = Flow(use=PARTS + 'Mirror', glassAt=vector(cabin['mirror'], z=-.002),
                                  cameraAt=vector(points['cameras']['rear']))
    chassis.update(suspension(points))
