"""Motion. A clip is a stance plus a motion; motions hold offsets, so one walk serves every stance.

Keys are (second, value, value, ...); values left out are 0. Between keys the curve never overshoots, so
a value given twice is a hold and close keys are a blow.
"""
import math

from geometry import add, euler, mul
from skeleton import CONTROLS, JOINTS, SIDES, solve

RATE = 20  # stored poses a second

STANCES = {  # controls at rest; "grip" as in skeleton.solve
    "calm": dict(
        grip=None, gun=(-0.44, 0.86, -0.05, -84, -8, 0), handL=(0.3, 0.71, 0.1), handR=(-0.3, 0.71, 0.1),
        footL=(0.02, 0, 0, 0, 9), footR=(-0.02, 0, 0, 0, -9)),
    "ready": dict(
        grip=0.24, hips=(0, -0.035, 0, 4, -8), spine=(5, -8), head=(-4, 14), gun=(-0.15, 1.02, 0.17, 27, 52, 0),
        handL=(0.25, 0.8, 0.2), footL=(0.03, 0, 0.09, 0, 6), footR=(-0.04, 0, -0.09, 0, -28)),
    "aim": dict(
        grip=0.24, hips=(0, -0.07, 0.02, 6, -18), spine=(6, -16), head=(2, 30, 7), gun=(-0.1, 1.2, 0.25, -9, 33, 0),
        handL=(0.25, 0.8, 0.2), footL=(0.04, 0, 0.16, 0, 2), footR=(-0.06, 0, -0.15, 0, -38)),
    "club": dict(
        grip=0, hips=(0, -0.05, 0, 6, -14), spine=(6, -10), head=(-4, 22), gun=(-0.33, 1.06, 0.17, -58, -22, 0),
        handL=(0.2, 1.02, 0.3), footL=(0.04, 0, 0.12, 0, 4), footR=(-0.05, 0, -0.11, 0, -32)),
    "dead": dict(
        grip=None, hips=(0, -0.06, 0, 10, 8, -3), spine=(30, -10, 7), head=(-24, 0, 15), jaw=(14,), wristL=(28, 0, 0),
        wristR=(34, 0, 0), handL=(0.24, 1.32, 0.47), handR=(-0.15, 1.52, 0.43), footL=(0.02, 0, 0.03, 0, 8),
        footR=(-0.03, 0, -0.04, 0, -30)),
}

# speed m/s, share of the cycle on the ground, lift, toes up at the strike, heel up at the push, feet inwards
GAITS = {
    "walk": (1.0, 0.6, 0.05, 22, 38, 0.03),
    "run": (2.7, 0.36, 0.12, 8, 56, 0.05),
    "shamble": (0.55, 0.66, 0.035, 4, 22, 0.0),
    "drag": (0.55, 0.74, 0.0, 0, 34, -0.03),
    "chase": (2.4, 0.38, 0.1, 0, 54, 0.02),
}

# `mirror`: keys of the body cover half a cycle and return mirrored; the right hand repeats the left half a cycle later
MOTIONS = {
    "idle": dict(
        time=4, loop=True, hips=[(0, 0.02, -0.008, 0, 0, 2, 1.6), (2, -0.018, -0.012, 0, 0, -2, -1.4)],
        spine=[(0, 0, -2, -2), (1, 3), (2, 0, 2, 2), (3, 3)],
        head=[(0, 0, 4), (0.7, 1, 16, 2), (1.6, 1, 16, 2), (2.1, -2, -8), (3.3, 0, -12, -2)],
        handL=[(0, 0), (1, 0.012, 0.012, 0.01), (2, 0, 0, 0.02), (3, 0.012, 0.012, 0.01)],
        handR=[(0, 0, 0, 0.02), (1, -0.012, 0.012, 0.01), (2, 0), (3, -0.012, 0.012, 0.01)]),
    "walk": dict(
        time=0.96, loop=True, gait=("walk", "walk"), mirror=True,
        hips=[(0, 0, -0.012, 0, 3, -7), (0.12, 0.012, -0.02, 0, 4, -5, 3.5), (0.3, 0.018, 0.01, 0, 2, 0, 2)],
        spine=[(0, 3, 11), (0.24, 1, 0, -3)], head=[(0, -2, -5), (0.12, 1, -3), (0.3, -3)],
        handL=[(0, 0.02, 0.05, -0.2), (0.24, 0, 0, 0.03), (0.48, -0.05, 0.1, 0.27), (0.72, 0, 0, 0.03)]),
    "run": dict(
        time=0.58, loop=True, gait=("run", "run"), mirror=True,
        hips=[(0, 0, -0.03, 0, 12, -10), (0.08, 0.008, -0.065, 0, 14, -5, 4), (0.2, 0, 0.035, 0, 10, 6)],
        spine=[(0, 9, 18), (0.1, 13, 12, -3), (0.22, 7, -8)], head=[(0, -15, -7), (0.1, -12, -6), (0.22, -16, 3)],
        handL=[(0, 0.05, 0.33, -0.25), (0.15, 0, 0.24, 0.03), (0.29, -0.1, 0.5, 0.33), (0.44, 0, 0.26, 0.05)]),
    "shamble": dict(
        time=1.5, loop=True, gait=("shamble", "drag"),
        hips=[
            (0, -0.02, -0.01, 0, 0, -8, -2), (0.25, 0.045, -0.02, 0, 2, -3, 6), (0.7, 0.03, 0, 0, 0, 8, 2),
            (0.95, -0.05, -0.07, 0, 6, 6, -8), (1.25, -0.04, -0.03, 0, 2, -2, -5)],
        spine=[(0, 0, 8, 2), (0.3, 5, 3, -8), (0.75, -2, -9), (1.02, 9, -6, 11), (1.3, 2, 2, 6)],
        head=[(0, 2), (0.4, -4, 6, 6), (0.85, 6, -4, -2), (1.12, 12, -3, -9), (1.35, 0, 2, -4)],
        handL=[(0, 0, -0.04, -0.03), (0.45, 0.02, 0.03, 0.04), (1.1, -0.02, -0.09)],
        handR=[(0, 0), (0.6, 0, 0.04, 0.03), (1.15, 0.03, -0.08, -0.05)]),
    "chase": dict(
        time=0.6, loop=True, gait=("chase", "chase"), mirror=True,
        hips=[(0, 0, -0.04, 0, 8, -10), (0.09, 0.02, -0.08, 0, 12, -4, 6), (0.21, 0, 0.02, 0, 6, 6)],
        spine=[(0, 4, 16, 4), (0.1, 9, 10, -6), (0.22, 2, -8)], head=[(0, -14, -8, 4), (0.12, -6, -6, -4)],
        handL=[(0, 0.02, 0, -0.12), (0.15, 0.06, 0.1), (0.3, -0.02, 0.16, 0.14), (0.45, 0, 0.04, 0.02)]),
    "sway": dict(
        time=3.2, loop=True, hips=[(0, 0.035, -0.015, 0, 0, 3, 4), (1.5, -0.04, -0.025, 0.01, 3, -4, -4)],
        spine=[(0, 0, 4, -5), (0.9, 6), (1.6, 1, -6, 6), (2.5, 7, 0, 2)],
        head=[(0, 0, -8, 4), (1, 10, 0, -6), (1.3, 2, 12, -12), (1.4, 6, 15, -6), (2.3, 12, 6, 2)],
        jaw=[(0, 0), (1.1, 12), (1.3, -6), (2.6, 9)], handL=[(0, 0, -0.16, -0.16), (1.6, 0.03, -0.2, -0.12)],
        handR=[(0, 0, -0.06, -0.04), (1.4, -0.03, -0.02), (2.2, 0, -0.1, -0.03)]),
    "shoot": dict(
        time=0.8, loop=True, gun=[(0, 0), (0.04, 0, 0.012, -0.06, -9, 2), (0.13, 0, 0.006, -0.025, -4, 1), (0.34, 0)],
        hips=[(0, 0), (0.06, 0, -0.008, -0.018, -2), (0.4, 0)], spine=[(0, 0), (0.06, -5, -3), (0.2, 1), (0.42, 0)],
        head=[(0, 0), (0.07, 4), (0.3, 0)]),
    "reload": dict(
        time=1.7,
        gun=[
            (0, 0), (0.22, 0.02, -0.1, 0, -26, -6, -24), (1.2, 0.02, -0.09, 0, -24, -6, -22),
            (1.34, 0.02, -0.06, 0, -14, -4, -14), (1.65, 0)],
        free=[(0, 0), (0.2, 0), (0.42, 1), (0.72, 1), (0.98, 0.12), (1.08, 0)],
        handL=[(0, 0), (0.5, 0, 0.02, -0.1), (0.7, 0, 0.03, -0.08)], head=[(0, 0), (0.25, 14, -10), (1.1, 14, -10), (1.5, 0)],
        spine=[(0, 0), (0.6, 4), (1.04, 4), (1.08, 7), (1.4, 0)]),
    "strike": dict(
        time=0.95, loop=True,
        gun=[
            (0, 0), (0.3, -0.04, 0.22, -0.2, -58, 14, 10), (0.36, -0.04, 0.22, -0.2, -60, 14, 10),
            (0.46, 0.14, 0.02, 0.28, 62, 10), (0.53, 0.24, -0.2, 0.2, 92, 30), (0.64, 0.24, -0.2, 0.18, 92, 30), (0.9, 0)],
        hips=[
            (0, 0), (0.3, -0.01, 0.02, -0.07, -8, -14), (0.46, 0.01, -0.07, 0.1, 12, 20), (0.64, 0.01, -0.08, 0.1, 12, 22),
            (0.9, 0)],
        spine=[(0, 0), (0.3, -10, -20), (0.47, 18, 26), (0.64, 20, 28), (0.9, 0)],
        head=[(0, 0), (0.3, 6, 26), (0.47, -12, -30), (0.64, -10, -32), (0.9, 0)],
        handL=[(0, 0), (0.3, 0.02, 0.12, 0.08), (0.47, 0.12, -0.25, -0.32), (0.64, 0.12, -0.25, -0.32), (0.9, 0)]),
    "claw": dict(
        time=1.15, loop=True,
        hips=[
            (0, 0), (0.34, -0.01, 0.01, -0.09, -12, -10), (0.42, -0.01, 0.01, -0.09, -13, -10), (0.56, 0.01, -0.09, 0.17, 14, 14),
            (0.74, 0.01, -0.1, 0.17, 15, 16), (1.12, 0)],
        spine=[(0, 0), (0.36, -26, -14), (0.57, 16, 18), (0.76, 18, 22), (1.12, 0)],
        head=[(0, 0), (0.36, 4, 12, -6), (0.56, -22, -14, -10), (0.66, -8, -16, 8), (0.76, -18, -16, -4), (1.12, 0)],
        jaw=[(0, 0), (0.4, 22), (0.58, 24), (0.64, -12), (0.8, 16), (1.1, 0)],
        handR=[
            (0, 0), (0.36, -0.14, 0.24, -0.34), (0.44, -0.14, 0.25, -0.34), (0.57, 0.08, 0.02, 0.12), (0.68, 0.24, -0.42),
            (0.8, 0.24, -0.42), (1.12, 0)],
        handL=[
            (0, 0), (0.36, 0.1, 0.32, -0.28), (0.48, 0.08, 0.34, -0.28), (0.63, -0.06, 0.1, 0.12), (0.76, -0.12, -0.24),
            (1.12, 0)]),
    "feed": dict(
        time=1.8, loop=True, hips=[(0, 0, -0.34, -0.05, 24), (0.9, 0.02, -0.36, -0.05, 28, 4)],
        spine=[(0, 10, 4), (0.5, 18, -4), (0.62, 12, 6), (0.74, 20, -6), (1.3, 8, 2)],
        head=[(0, 30), (0.5, 42, 6), (0.62, 28, -14, 8), (0.74, 42, 8), (1.2, 4, 20), (1.5, 6, 22)],
        jaw=[(0, 10), (0.5, -8), (0.62, 14), (0.74, -8), (1.2, 6)],
        handL=[(0, -0.12, -0.5, -0.08), (0.6, -0.1, -0.3, -0.12), (1.2, -0.12, -0.52, -0.06)],
        handR=[(0, 0.06, -0.66, -0.04), (0.6, 0.06, -0.46, -0.1), (1.2, 0.06, -0.68, -0.02)], footL=[(0, 0.03, 0, 0.1)],
        footR=[(0, -0.05, 0, -0.12, 30)]),
    "hit": dict(
        time=0.5, hips=[(0, 0), (0.07, 0, -0.03, -0.07, -6, 10), (0.2, 0, -0.05, -0.06, 2, 6), (0.48, 0)],
        spine=[(0, 0), (0.06, -20, 18, 6), (0.2, 10, 8, 2), (0.48, 0)],
        head=[(0, 0), (0.09, 24, -16, 8), (0.24, -8, -4), (0.48, 0)],
        handL=[(0, 0), (0.1, 0.12, 0.14, 0.16), (0.3, 0.04, 0.05, 0.05), (0.48, 0)],
        handR=[(0, 0), (0.1, -0.12, 0.12, 0.12), (0.3, -0.04, 0.04, 0.04), (0.48, 0)]),
    "fall_back": dict(
        time=1.5, settle="calm", still=0.95,
        hips=[
            (0, 0), (0.1, 0, -0.03, -0.08, -8, 12), (0.34, 0.02, -0.16, -0.14, -10, 8), (0.6, 0.04, -0.44, -0.32, -38, 6),
            (0.78, 0.04, -0.7, -0.46, -82, 4), (0.87, 0.04, -0.665, -0.49, -86, 4), (0.97, 0.04, -0.705, -0.5, -88, 4)],
        spine=[(0, 0), (0.1, -18, 16), (0.34, 22), (0.6, 26), (0.8, 4, 0, 6), (0.92, 0, 0, 7), (1, -1, 0, 7)],
        head=[(0, 0), (0.1, 22, -14), (0.4, 14), (0.78, 22), (0.9, -8, 12), (1.1, -2, 26, 6)],
        handL=[(0, 0), (0.14, 0.16, 0.22, 0.2), (0.5, 0.1, 0.4, 0.34), (0.8, 0.25, 0.5, 0.16), (0.96, 0.28, 0.52, -0.12)],
        handR=[(0, 0), (0.14, -0.16, 0.2, 0.2), (0.5, -0.1, 0.3, 0.3), (0.8, -0.2, 0.1, 0.12), (0.98, -0.22, 0.06, -0.13)],
        footL=[(0, 0), (0.6, 0, 0, 0, -10), (0.8, 0.04, 0.02, 0.12, -52, 14), (0.98, 0.05, 0, 0.16, -62, 22)],
        footR=[
            (0, 0), (0.2, 0), (0.34, 0, 0.05, -0.02), (0.44, 0, 0, -0.04), (0.8, -0.03, 0, -0.08, -4, -8),
            (0.98, -0.05, 0, -0.06, -8, -16)]),
    "fall_front": dict(
        time=1.6, settle="calm", still=1.1,
        hips=[
            (0, 0), (0.09, 0, -0.02, -0.07, -12, -10), (0.4, -0.02, -0.2, 0.02, 4, -6), (0.58, -0.02, -0.42, 0.14, 8, -6),
            (0.72, -0.02, -0.42, 0.16, 14, -5), (0.95, -0.02, -0.68, 0.3, 78, -3), (1.03, -0.02, -0.66, 0.32, 84, -3),
            (1.12, -0.02, -0.7, 0.32, 88, -2)],
        spine=[(0, 0), (0.09, -30, -16), (0.42, 12, 0, 4), (0.7, 22, 0, 6), (0.95, 2), (1.04, -6), (1.14, 0, 0, -4)],
        head=[(0, 0), (0.1, 30, 10), (0.45, 20, 0, 10), (0.75, 24), (0.95, -26), (1.1, -8, 34)],
        jaw=[(0, 0), (0.1, 26), (0.6, 4)],
        handL=[(0, 0), (0.12, 0.12, 0.36, 0.1), (0.5, 0, 0, 0.12), (0.9, 0.12, 0.5, 0.3), (1.08, 0.2, 0.72, 0.04)],
        handR=[(0, 0), (0.12, -0.12, 0.3, 0.06), (0.5, 0, -0.02, 0.08), (0.9, -0.1, 0.2, 0.22), (1.08, -0.24, 0.22, 0.06)],
        footL=[(0, 0), (0.36, 0, 0, 0, 6), (0.58, 0, 0, -0.14, 72), (0.95, 0.02, 0, -0.2, 74, 6), (1.1, 0.03, 0, -0.22, 76, 8)],
        footR=[
            (0, 0), (0.36, 0, 0, 0, 6), (0.58, 0, 0, -0.18, 72), (0.95, -0.03, 0, -0.22, 74, -8),
            (1.1, -0.04, 0, -0.24, 76, -12)]),
    "cheer": dict(
        time=1.1, loop=True,
        hips=[
            (0, 0, -0.1, 0, 8), (0.16, 0, -0.11, 0, 8), (0.32, 0, 0.05, 0, -4), (0.46, 0, 0.15, 0, -6), (0.62, 0, 0.02),
            (0.74, 0, -0.1, 0, 8), (0.92, 0, -0.05, 0, 3)],
        spine=[(0, 8), (0.35, -10, 4), (0.6, -8, 4), (0.8, 8)], head=[(0, 2), (0.4, -14), (0.65, -8), (0.85, 3)],
        footL=[(0, 0), (0.26, 0, 0, 0, 14), (0.33, 0, 0.02, 0, 34), (0.46, 0, 0.12, -0.03, 36), (0.62, 0, 0, 0, 6), (0.66, 0)],
        footR=[(0, 0), (0.26, 0, 0, 0, 14), (0.33, 0, 0.02, 0, 34), (0.46, 0, 0.13, -0.05, 40), (0.62, 0, 0, 0, 6), (0.66, 0)],
        handR=[(0, 0, 0.42, 0.16), (0.16, 0, 0.4, 0.14), (0.36, -0.1, 1.04, 0.02), (0.6, -0.1, 1.02, 0.02), (0.85, 0, 0.5, 0.16)],
        handL=[(0, 0, 0.36, 0.16), (0.16, 0, 0.34, 0.14), (0.38, 0.14, 1), (0.6, 0.14, 0.97), (0.85, 0, 0.42, 0.16)],
        gun=[(0, 0, 0.05), (0.38, -0.02, 0.42, 0, -70, -20), (0.6, -0.02, 0.4, 0, -70, -20), (0.85, 0, 0.05)]),
    "work": dict(
        time=1, loop=True,
        hips=[
            (0, 0, -0.05, 0, 8, -6), (0.4, 0, -0.03, -0.02, 4, -12), (0.54, 0, -0.07, 0.03, 12, 4), (0.7, 0, -0.07, 0.03, 12, 3)],
        spine=[(0, 12, -6), (0.4, 4, -16), (0.54, 22, 8), (0.7, 20, 6)],
        head=[(0, 8, 4), (0.4, 12, 14), (0.54, 4, -4), (0.7, 6, -4)],
        handR=[
            (0, 0.06, 0.28, 0.24), (0.4, 0, 0.66, 0.08), (0.45, 0, 0.67, 0.07), (0.54, 0.14, 0.22, 0.34), (0.6, 0.14, 0.27, 0.33),
            (0.68, 0.14, 0.23, 0.33)],
        handL=[(0, -0.12, 0.2, 0.3), (0.54, -0.12, 0.18, 0.3)]),
    "talk": dict(
        time=2.8, loop=True, hips=[(0, 0.015, -0.01, 0, 0, 4), (1.4, -0.01, -0.01, 0, 0, -3)],
        spine=[(0, 2), (0.7, 5, -4), (1.5, 1, 3), (2.1, 4)],
        head=[(0, 0), (0.3, 8, 3), (0.6, -2, -4), (1.1, 6, -2, 3), (1.6, -4, 6), (2.2, 5, 2, -4)],
        handR=[
            (0, 0.02, 0.22, 0.14), (0.35, -0.04, 0.42, 0.24), (0.75, 0.06, 0.3, 0.26), (1.15, -0.07, 0.4, 0.2),
            (1.9, 0.02, 0.06, 0.04)],
        handL=[(0, 0, 0.05, 0.02), (1.2, -0.02, 0.16, 0.14), (1.6, 0.05, 0.38, 0.22), (2, -0.02, 0.28, 0.24)]),
    "stun": dict(
        time=1.6, loop=True,
        hips=[
            (0, 0.03, -0.05, 0, 4, 0, 5), (0.4, 0, -0.07, 0.03, 9), (0.8, -0.03, -0.05, 0, 4, 0, -5), (1.2, 0, -0.06, -0.03, -3)],
        spine=[(0, 10, 0, 7), (0.45, 18), (0.85, 10, 0, -7), (1.25, 5)],
        head=[(0, 8, 0, 16), (0.4, 22), (0.8, 8, 0, -16), (1.2, -8)], handL=[(0, 0, 0.1, 0.1), (0.8, 0.08, 0.04, 0.02)],
        handR=[(0, -0.08, 0.04, 0.02), (0.8, 0, 0.1, 0.1)]),
    "thrown": dict(
        time=0.8,
        hips=[
            (0, 0), (0.08, 0, 0.05, -0.08, -16), (0.26, 0, 0.08, -0.06, -22), (0.42, 0, -0.2, 0.02, 16),
            (0.52, 0, -0.2, 0.02, 16), (0.78, 0)],
        spine=[(0, 0), (0.08, 26), (0.28, 18), (0.44, 26), (0.78, 0)], head=[(0, 0), (0.08, 26), (0.4, -20), (0.78, 0)],
        footL=[(0, 0), (0.12, 0, 0.08, 0.16, -10), (0.27, 0, 0.14, 0.2, -14), (0.38, 0.04, 0, 0.04)],
        footR=[(0, 0), (0.12, 0, 0.1, 0.1, -10), (0.27, 0, 0.12, 0.1, -10), (0.38, -0.04, 0, -0.04)],
        handL=[(0, 0), (0.1, 0.1, 0.4, 0.36), (0.3, 0.16, 0.4, 0.3), (0.48, 0.08, 0, 0.2), (0.78, 0)],
        handR=[(0, 0), (0.1, -0.1, 0.4, 0.36), (0.3, -0.16, 0.4, 0.3), (0.48, -0.08, 0, 0.2), (0.78, 0)]),
    "crouch": dict(
        time=0.3, hips=[(0, 0), (0.2, 0, -0.2, -0.02, 16), (0.28, 0, -0.06, 0, 8)], spine=[(0, 0), (0.2, 18), (0.28, 4)],
        handL=[(0, 0), (0.2, 0.05, 0.05, -0.2)], handR=[(0, 0), (0.2, -0.05, 0.05, -0.2)]),
    "leap": dict(
        time=0.5, hips=[(0, 0, 0.02, 0, 12)], spine=[(0, 6), (0.4, 10)], footL=[(0, 0, 0.12, -0.1, 34), (0.4, 0, 0.22, 0.12, 6)],
        footR=[(0, 0, 0.1, -0.2, 50), (0.4, 0, 0.2, -0.04, 20)], handL=[(0, 0.1, 0.4, 0.1), (0.4, 0.16, 0.5, 0.2)],
        handR=[(0, -0.1, 0.4, 0.1), (0.4, -0.16, 0.5, 0.2)]),
    "land": dict(
        time=0.55, hips=[(0, 0, 0.02, 0, 8), (0.1, 0, -0.24, 0.02, 18), (0.2, 0, -0.25, 0.02, 18), (0.5, 0)],
        spine=[(0, 6), (0.12, 24), (0.5, 0)], head=[(0, 0), (0.13, -14), (0.5, 0)],
        handL=[(0, 0.12, 0.36, 0.1), (0.14, 0.08, -0.02, 0.14), (0.5, 0)],
        handR=[(0, -0.12, 0.36, 0.1), (0.14, -0.08, -0.02, 0.14), (0.5, 0)]),
    "dig_out": dict(
        time=1.9,
        hips=[
            (0, 0, -1.75), (0.35, 0, -1.3, 0, 0, 10), (0.55, 0, -1.25, 0, 6, 10), (0.95, 0, -0.75, 0, 14, -12),
            (1.15, 0, -0.7, 0, 18, -12), (1.55, 0, -0.12, 0, 16), (1.85, 0)],
        spine=[(0, -20), (0.5, -10, 12), (1, 14, -14), (1.5, 18), (1.85, 0)],
        head=[(0, -20), (0.5, -12, 14), (1, -20, -16), (1.85, 0)], jaw=[(0, 20), (0.6, -4), (1, 24), (1.8, 0)],
        footL=[(0, 0, -1.75), (0.35, 0, -1.3), (0.95, 0, -0.7), (1.35, 0)],
        footR=[(0, 0, -1.75), (0.35, 0, -1.3), (1.1, 0, -0.7), (1.6, 0)],
        handR=[(0, 0, 0.62, -0.25), (0.4, 0, 0.62, -0.16), (0.7, 0, 0.2, 0.05), (1.1, 0, -0.2, 0.1), (1.8, 0)],
        handL=[(0, 0, 0.5, -0.25), (0.6, 0, 0.8, -0.16), (0.9, 0, 0.3, 0.05), (1.2, 0, -0.15, 0.1), (1.8, 0)]),
    "dangle": dict(
        time=1.2, loop=True, hips=[(0, 0.02, 0.06, 0, 6, 4, 4), (0.6, -0.02, 0.06, 0, 6, -4, -4)],
        spine=[(0, 6, 0, 4), (0.6, 6, 0, -4)], head=[(0, 10, 8, 4), (0.6, 14, -8, -4)],
        footL=[(0, 0, 0.06, 0.1, 24), (0.3, 0, 0.12, 0, 40), (0.6, 0, 0.06, -0.12, 50), (0.9, 0, 0.1, 0, 30)],
        footR=[(0, 0, 0.06, -0.12, 50), (0.3, 0, 0.1, 0, 30), (0.6, 0, 0.06, 0.1, 24), (0.9, 0, 0.12, 0, 40)],
        handL=[(0, 0.16, 0.4, 0.1), (0.6, 0.2, 0.3, 0.06)], handR=[(0, -0.2, 0.3, 0.06), (0.6, -0.16, 0.4, 0.1)]),
}

def mirrored(motion):
    """The same towards the other side."""
    odd = {"hips": (0, 4, 5), "spine": (1, 2), "head": (1, 2), "foot": (0, 4), "hand": (0,), "wrist": (1, 2)}
    out = {}
    for name, keys in motion.items():
        part = name[:-1] if name[-1] in "LR" else name
        if part in odd and isinstance(keys, list):
            other = part + {"L": "R", "R": "L"}[name[-1]] if name[-1] in "LR" else name
            out[other] = [(k[0], *(-v if i in odd[part] else v for i, v in enumerate(k[1:]))) for k in keys]
        else:
            out[name] = tuple(reversed(keys)) if name == "gait" else -keys if name in ("aside", "turn") else keys
    return out

MOTIONS.update({  # of the shooter's targets; towards the left
    "limp": dict(
        time=1.5, loop=True, gait=("drag", "shamble"),
        hips=[(0, 0.02, -0.03, 0, 8, 6, -4), (0.5, 0.06, -0.12, 0, 12, 2, -13), (0.95, 0, -0.02, 0, 6, -6, 3)],
        spine=[(0, 6, -4, 4), (0.5, 14, 0, 12), (1, 4, 4, -2)], head=[(0, 0), (0.5, -10, 0, -8), (1, 4)],
        handL=[(0, 0, -0.62, -0.3), (0.5, 0, -0.7, -0.26)], handR=[(0, 0, -0.2, 0), (0.5, -0.08, 0.05, 0.1)]),
    "sidestep": dict(
        time=0.9, loop=True, aside=0.35,
        hips=[(0, 0, -0.05, 0, 4, 0, 3), (0.22, 0, -0.02, 0, 4, 0, -4), (0.5, 0, -0.05, 0, 4, 0, 2), (0.72, 0, -0.02, 0, 4)],
        spine=[(0, 4, 0, -4), (0.45, 4, 0, 4)], head=[(0, 0), (0.45, 0, 10)],
        footL=[(0, 0), (0.2, 0.1, 0.07), (0.4, 0.195), (0.65, 0.098)],
        footR=[(0, 0.1), (0.25, 0.002), (0.5, -0.095), (0.7, 0, 0.06)]),
    "startle": dict(
        time=1.3,
        hips=[(0, 0), (0.12, 0, 0.03, -0.05, -8), (0.35, 0, -0.03, 0.02, 2, 12), (0.9, 0, -0.03, 0.04, 4, 12), (1.25, 0)],
        spine=[(0, 0), (0.12, -22, 0, -6), (0.4, -12, 14), (0.9, -6, 14), (1.25, 0)],
        head=[(0, 0), (0.1, -14, 0, -10), (0.3, 0, 40, 6), (0.85, -8, 34, -8), (1.25, 0)], jaw=[(0, 0), (0.3, 26), (0.9, 20)],
        handL=[(0, 0), (0.14, 0.06, -0.3, -0.2), (0.9, 0.04, -0.2, -0.1), (1.25, 0)],
        handR=[(0, 0), (0.14, -0.06, -0.34, -0.2), (0.9, -0.04, -0.24, -0.1), (1.25, 0)]),
    "cower": dict(
        time=1.4, loop=True, hips=[(0, 0, -0.4, -0.06, 20), (0.7, 0.01, -0.41, -0.06, 22, 2)],
        spine=[(0, 34, 6), (0.1, 36, 6, 1), (0.2, 34, 6, -1), (0.7, 38, -4)], head=[(0, 26, -8), (0.7, 32, 10)],
        handL=[(0, -0.16, 0.62, 0.1), (0.7, -0.16, 0.6, 0.1)], handR=[(0, 0.16, 0.62, 0.1), (0.7, 0.16, 0.6, 0.1)],
        footL=[(0, 0.04, 0, 0.12)], footR=[(0, -0.04, 0, -0.14, 34)]),
    "rise": dict(  # out of the cower
        time=1,
        hips=[(0, 0, -0.4, -0.06, 20), (0.25, 0, -0.38, -0.04, 22), (0.7, 0, -0.06, 0, 8), (0.95, 0)],
        spine=[(0, 34, 6), (0.4, 30, -8), (0.95, 0)], head=[(0, 26, -8), (0.3, 4, 24), (0.6, 0, -22), (0.95, 0)],
        handL=[(0, -0.16, 0.62, 0.1), (0.35, -0.1, 0.4, 0.16), (0.95, 0)],
        handR=[(0, 0.16, 0.62, 0.1), (0.35, 0.1, 0.4, 0.16), (0.95, 0)],
        footL=[(0, 0.04, 0, 0.12), (0.5, 0.04, 0, 0.12), (0.8, 0)], footR=[(0, -0.04, 0, -0.14, 34), (0.4, -0.04, 0, -0.14, 10),
            (0.7, 0)]),
    "get_up": dict(time=1.5, backwards="fall_back"),
    "duck": dict(  # behind cover
        time=2.4, loop=True, hips=[(0, 0, -0.36, -0.04, 16, 10), (1.2, 0, -0.375, -0.04, 18, 10)],
        spine=[(0, 16, 6), (1.2, 19, 2)], head=[(0, -16, -14), (0.8, -20, 16), (1.5, -16, 18), (2, -18, -10)],
        footL=[(0, 0.04, 0, 0.16)], footR=[(0, -0.05, 0, -0.16, 36)]),
    "pant": dict(  # hands on the knees
        time=1.1, loop=True, hips=[(0, 0, -0.11, -0.1, 28), (0.5, 0, -0.1, -0.1, 24)], spine=[(0, 30), (0.5, 20)],
        head=[(0, 4, 3), (0.5, -22, -2)], handL=[(0, -0.17, 0.25, 0.28), (0.5, -0.17, 0.2, 0.31)],
        handR=[(0, 0.17, 0.25, 0.28), (0.5, 0.17, 0.2, 0.31)], footL=[(0, 0.04, 0, 0.02)], footR=[(0, -0.04, 0, -0.02)]),
    "climb": dict(  # onto something high; the root bone rises meanwhile
        time=1.6, up=1, during=(0.4, 1.15),
        hips=[(0, 0), (0.22, 0, -0.16, 0, 10), (0.45, 0, 0.02, 0.04, -4), (0.8, 0.02, -0.1, 0, 12, 0, 8),
            (1.1, 0, -0.3, 0.04, 30), (1.3, 0, -0.25, 0.04, 24), (1.58, 0)],
        spine=[(0, 0), (0.4, -12), (0.8, 6, -8), (1.1, 26), (1.58, 0)], head=[(0, 0), (0.4, -24), (0.9, -20), (1.2, -12),
            (1.58, 0)],
        handL=[(0, 0), (0.38, 0.03, 1.04, 0.14), (0.7, 0.02, 0.66, 0.34), (1.05, 0, 0.12, 0.3), (1.25, 0, 0.1, 0.24), (1.58, 0)],
        handR=[(0, 0), (0.34, -0.03, 1.04, 0.14), (0.75, -0.02, 0.56, 0.34), (1.05, 0, 0.1, 0.3), (1.25, 0, 0.08, 0.24),
            (1.58, 0)],
        footL=[(0, 0), (0.4, 0, 0, 0, 30), (0.62, 0.04, 0.36, 0.16, 24), (0.85, 0.03, 0.1, 0.06, 30), (1.08, 0.05, 0.16, 0.2),
            (1.2, 0.04, 0, 0.14), (1.58, 0)],
        footR=[(0, 0), (0.4, 0, 0, 0, 34), (0.65, -0.02, 0.04, 0, 44), (0.88, -0.05, 0.4, 0.14, 20), (1.1, -0.04, 0.1, -0.1, 40),
            (1.25, -0.04, 0, -0.1, 30), (1.58, 0)]),
    "jump_down": dict(
        time=1.25, up=-1, during=(0.34, 0.74),
        hips=[(0, 0), (0.2, 0, -0.24, -0.02, 20), (0.36, 0, 0.05, 0.04, 6), (0.7, 0, 0.02, 0, 4), (0.84, 0, -0.34, 0, 26),
            (0.92, 0, -0.35, 0, 26), (1.22, 0)],
        spine=[(0, 0), (0.2, 22), (0.4, -6), (0.68, 4), (0.86, 30), (1.22, 0)], head=[(0, 0), (0.2, 10), (0.5, 22),
            (0.86, -24), (1.22, 0)],
        handL=[(0, 0), (0.2, 0.04, 0, -0.22), (0.45, 0.2, 0.5, 0.14), (0.7, 0.22, 0.5, 0.1), (0.88, 0.06, 0, 0.24), (1.22, 0)],
        handR=[(0, 0), (0.2, -0.04, 0, -0.22), (0.45, -0.2, 0.5, 0.14), (0.7, -0.22, 0.5, 0.1), (0.88, -0.06, 0, 0.24),
            (1.22, 0)],
        footL=[(0, 0), (0.34, 0, 0, 0, 36), (0.5, 0, 0.14, 0.14, 10), (0.72, 0.04, 0, 0.1), (1, 0.04, 0, 0.1), (1.2, 0)],
        footR=[(0, 0), (0.34, 0, 0, 0, 40), (0.5, 0, 0.1, -0.08, 34), (0.74, -0.04, 0, -0.06), (1, -0.04, 0, -0.06), (1.2, 0)]),
    "crawl": dict(  # below something, on hands and knees
        time=2, ahead=1.3, during=(0.35, 1.65), settle="calm", still=0.35,
        hips=[(0, 0), (0.4, 0, -0.4, -0.06, 74, 0, 3), (0.75, 0, -0.42, -0.06, 76, 0, -4), (1.1, 0, -0.4, -0.06, 74, 0, 4),
            (1.55, 0, -0.4, -0.06, 74), (1.97, 0)],
        spine=[(0, 0), (0.4, 6, 0, 5), (0.75, 6, 0, -6), (1.1, 6, 0, 6), (1.55, 6), (1.97, 0)],
        head=[(0, 0), (0.4, -52), (1.55, -52), (1.97, 0)],
        handL=[(0, 0), (0.4, -0.06, 0.66, 0.42), (0.72, -0.06, 0.44, 0.44), (0.9, -0.06, 0.6, 0.34), (1.1, -0.06, 0.7, 0.42),
            (1.55, -0.06, 0.44, 0.44), (1.97, 0)],
        handR=[(0, 0), (0.4, 0.06, 0.44, 0.44), (0.58, 0.06, 0.6, 0.34), (0.75, 0.06, 0.7, 0.42), (1.1, 0.06, 0.44, 0.44),
            (1.35, 0.06, 0.62, 0.36), (1.55, 0.06, 0.6, 0.42), (1.97, 0)],
        footL=[(0, 0), (0.4, 0, 0, -0.5, 80), (0.72, 0, 0, -0.32, 80), (1.1, 0, 0, -0.54, 80), (1.55, 0, 0, -0.36, 80),
            (1.97, 0)],
        footR=[(0, 0), (0.4, 0, 0, -0.32, 80), (0.75, 0, 0, -0.54, 80), (1.08, 0, 0, -0.32, 80), (1.55, 0, 0, -0.5, 80),
            (1.97, 0)]),
    "struggle": dict(  # against a chain
        time=1.3, loop=True,
        hips=[(0, 0, -0.05, -0.06, 4, -6), (0.35, 0.01, -0.06, 0.1, 16, 8), (0.5, 0, -0.06, 0.11, 17, 8),
            (0.75, -0.01, -0.03, -0.05, -4)],
        spine=[(0, -4, -6), (0.35, 16, 12), (0.5, 18, 10), (0.75, -14, -4)], head=[(0, 0), (0.35, -26, 8, 10),
            (0.52, -24, -6, -8), (0.8, 8)],
        jaw=[(0, 0), (0.35, 26), (0.6, 18), (0.9, 4)], handL=[(0, 0, -0.1, -0.16), (0.36, -0.04, 0.02, 0.1),
            (0.8, 0.06, -0.2, -0.2)],
        handR=[(0, 0, -0.14, -0.16), (0.42, 0.04, 0.02, 0.1), (0.8, -0.06, -0.2, -0.2)]),
    "break_free": dict(
        time=1.4,
        hips=[(0, 0), (0.35, 0, -0.14, -0.1, -6, -16), (0.6, 0, -0.14, -0.1, -8, -18), (0.74, 0, -0.04, 0.14, 18, 16),
            (0.95, 0, -0.05, 0.08, 8, 6),
            (1.36, 0)],
        spine=[(0, 0), (0.6, 26, -16), (0.74, -26, 14), (1, -10), (1.36, 0)], head=[(0, 0), (0.6, 20), (0.76, -30),
            (1.05, -18, 12), (1.36, 0)],
        jaw=[(0, 0), (0.6, -8), (0.76, 30), (1.1, 24), (1.36, 0)],
        handL=[(0, 0), (0.6, -0.14, -0.3, -0.16), (0.76, 0.3, 0.1, -0.1), (1, 0.2, 0, 0), (1.36, 0)],
        handR=[(0, 0), (0.6, 0.14, -0.4, -0.16), (0.76, -0.3, 0, -0.1), (1, -0.2, 0, 0), (1.36, 0)]),
    "turn": dict(  # on the spot; the root bone turns
        time=0.8, loop=True, turn=90,
        hips=[(0, 0), (0.2, -0.03, -0.03, 0, 0, 10, -3), (0.45, 0.03, -0.03, 0, 0, 2, 3), (0.78, 0)],
        spine=[(0, 0), (0.2, 2, 16), (0.78, 0)], head=[(0, 0), (0.15, 0, 26), (0.6, 0, 8), (0.78, 0)],
        footL=[(0, 0), (0.2, 0, 0.07, 0, 10, 24), (0.36, 0.02, 0, 0, 0, 30), (0.78, 0)],
        footR=[(0, 0), (0.36, 0, 0, 0, 8, -30), (0.56, 0, 0.07, 0, 14, -10), (0.74, 0)]),
})
MOTIONS.update({
    name + "_right": mirrored(MOTIONS[name])
    for name in ("limp", "sidestep", "hit", "turn")
})

COMMON = {"hit": "hit", "stun": "stun", "knockback": "thrown", "jumpstart": "crouch", "jump": "leap", "jumpend": "land"}
SETS = {  # game's clip name: (stance, motion); the first entry is also "Idle_01", the fallback that code names
    "villager": {
        "idle": ("calm", "idle"),
        "walk": ("calm", "walk"),
        "run": ("calm", "run"),
        "work": ("calm", "work"),
        "talk": ("calm", "talk"),
        "cheer": ("calm", "cheer"),
        "hit": ("calm", "hit"),
        "death": ("calm", "fall_back"),
        "drag": ("calm", "dangle"),
    },
    "soldier": {
        "idle": ("ready", "idle"),
        "walk": ("ready", "walk"),
        "run": ("ready", "run"),
        "attack": ("aim", "shoot"),
        "reload": ("aim", "reload"),
        "victory": ("ready", "cheer"),
        "death": ("ready", "fall_back"),
        "spawn": ("ready", "land"),
        **{k: ("ready", v) for k, v in COMMON.items()},
    },
    "fighter": {
        "idle": ("club", "idle"),
        "walk": ("club", "walk"),
        "run": ("club", "run"),
        "attack": ("club", "strike"),
        "victory": ("club", "cheer"),
        "death": ("club", "fall_back"),
        "spawn": ("club", "land"),
        **{k: ("club", v) for k, v in COMMON.items()},
    },
    "zombie": {
        "idle": ("dead", "sway"),
        "walk": ("dead", "shamble"),
        "run": ("dead", "chase"),
        "attack": ("dead", "claw"),
        "victory": ("dead", "feed"),
        "death": ("dead", "fall_front"),
        "spawn": ("dead", "dig_out"),
        **{k: ("dead", v) for k, v in COMMON.items()},
    },
}

TARGET = {  # what only the shooter's targets do, beside the clips of their set
    "alert": "startle", "limpLeft": "limp", "limpRight": "limp_right", "strafeLeft": "sidestep", "strafeRight": "sidestep_right",
    "hitLeft": "hit", "hitRight": "hit_right", "cower": "cower", "cowerGetUp": "rise", "getUp": "get_up", "turnLeft": "turn",
    "turnRight": "turn_right", "climbUp": "climb", "jumpDown": "jump_down", "crawlUnder": "crawl", "crouch": "duck",
    "restrained": "struggle", "breakRestrains": "break_free",
}
TARGET_OWN = {"zombie": {"feed": "feed"}, "villager": {"outOfBreath": "pant"}}

def curve(keys, size, time, period):
    """Monotone cubic through the keys; with a period it closes smoothly."""
    level = lambda a, b: 2 * a * b / (a + b) if a * b > 0 else 0
    keys = [(k[0], tuple(k[1:]) + (0,) * (size - len(k) + 1)) for k in keys]
    if period:
        keys = [(t - period, v) for t, v in keys] + keys + [(t + period, v) for t, v in keys]
    if time <= keys[0][0] or len(keys) == 1:
        return keys[0][1]
    if time >= keys[-1][0]:
        return keys[-1][1]
    n = next(i for i in range(len(keys) - 1) if keys[i + 1][0] > time)
    (t0, a), (t1, b) = keys[n], keys[n + 1]
    h, out = t1 - t0, []
    before, after = keys[n - 1] if n else keys[n], keys[n + 2] if n + 2 < len(keys) else keys[n + 1]
    u = (time - t0) / h
    for i in range(size):
        slope = (b[i] - a[i]) / h
        m0 = level((a[i] - before[1][i]) / (t0 - before[0]) if n else 0, slope)
        m1 = level(slope, (after[1][i] - b[i]) / (after[0] - t1) if after[0] > t1 else 0)
        out.append(
            (2 * u ** 3 - 3 * u * u + 1) * a[i] + (u ** 3 - 2 * u * u + u) * h * m0 + (3 * u * u - 2 * u ** 3) * b[i] + (
                u ** 3 - u * u) * h * m1)
    return tuple(out)

def step(gait, cycle, phase):
    """Where a foot is at a phase of its cycle: on the ground it moves back at exactly the clip's speed."""
    speed, stance, lift, strike, push, inwards = GAITS[gait]
    reach = speed * cycle * stance / 2
    if phase < stance:
        u = phase / stance
        pitch = -strike * max(0, 1 - u / 0.22) if u < 0.22 else push * max(0, (u - 0.55) / 0.45) ** 1.6
        return reach * (1 - 2 * u), 0, pitch, inwards
    u = (phase - stance) / (1 - stance)
    back = -2 * reach / stance * (1 - stance)  # keeps the speed at lift-off and landing
    z = (2 * u ** 3 - 3 * u * u + 1) * -reach + (u ** 3 - 2 * u * u + u) * back + (3 * u * u - 2 * u ** 3) * reach + (
        u ** 3 - u * u) * back
    pitch = push + (-strike - push) * (u * u * (3 - 2 * u)) + push * 0.4 * math.sin(math.pi * min(1, u * 2)) * (u < 0.5)
    return z, lift * math.sin(math.pi * u) ** 1.2, pitch, inwards

def controls(stance, motion, time):
    rest, move = STANCES[stance], MOTIONS[motion]
    cycle, mirrored, out = move["time"], move.get("mirror"), {}
    fade = 1 - min(1, max(0, time / move["still"])) if "settle" in move else 1  # a fall leaves the stance behind
    for name, size in CONTROLS.items():
        base = (*rest.get(name, ()), *[0] * size)[:size]
        if fade < 1:
            base = tuple(c + (b - c) * fade for b, c in zip(base, (*STANCES[move["settle"]].get(name, ()), *[0] * size)))
        keys, at, flip = move.get(name), time, 1
        if mirrored and name.endswith("R") and not keys and name[:-1] + "L" in move:
            keys, at, flip = move[name[:-1] + "L"], time + cycle / 2, -1
        elif mirrored and keys and name[-1] not in "LR":
            odd = (0, 4, 5) if size == 6 else (1, 2)
            keys = keys + [(k[0] + cycle / 2,) + tuple(-v if i in odd else v for i, v in enumerate(k[1:])) for k in keys]
        if keys:
            value = curve(keys, size, at % cycle if move.get("loop") else at, cycle if move.get("loop") else 0)
            base = tuple(b + (v * flip if i == 0 else v) for i, (b, v) in enumerate(zip(base, value)))
        out[name] = base
    if rest["grip"] is not None and "gun" not in move:  # a held weapon follows the swing of the hand a little
        swing = [(h - f) * 0.3 for h, f in zip(out["handR"], rest.get("handR", (0, 0, 0)))]
        out["gun"] = tuple(g + s for g, s in zip(out["gun"], swing)) + out["gun"][3:]
    if "gait" in move:
        for (letter, sign), gait, shift in zip(SIDES, move["gait"], (0, 0.5)):
            z, y, pitch, inwards = step(gait, cycle, (time / cycle + shift) % 1)
            yaw = out["foot" + letter][4] * 0.5
            out["foot" + letter] = (-inwards * sign, y, z, pitch, yaw)
    return out

def bake(stance, motion):
    """Times and per time (joint rotations, hips)."""
    move = MOTIONS[motion]
    frames = max(2, round(move["time"] * RATE))
    times = [move["time"] * i / frames for i in range(frames + 1)]
    moments = times
    if "backwards" in move:
        motion = move["backwards"]
        moments = [MOTIONS[motion]["still"] * (1 - i / frames) for i in range(frames + 1)]
    return times, [solve(controls(stance, motion, t), STANCES[stance]["grip"]) for t in moments]

def travel(motion):
    """Where a clip leads, in metres: to the left, up, forward."""
    move = MOTIONS[motion]
    ahead = GAITS[move["gait"][0]][0] * move["time"] if "gait" in move else move.get("ahead", 0)
    return move.get("aside", 0), move.get("up", 0), ahead

def tracks(stance, motion, nodes, moving=False):
    """Tracks for every joint, so that clips blend over the same values; still joints keep two keys.
    Clips stay on the spot unless `moving` puts their travel on the root bone, as the shooter wants it."""
    times, poses = bake(stance, motion)
    ends, out = (times[0], times[-1]), []
    for name, _, _ in JOINTS:
        rows = [poses[0][0][name]]
        for rotations, _ in poses[1:]:  # neighbours on the same half of the sphere
            q = rotations[name]
            rows.append(q if sum(a * b for a, b in zip(q, rows[-1])) >= 0 else tuple(-v for v in q))
        still = all(max(abs(a - b) for a, b in zip(r, rows[0])) < 1e-4 for r in rows)
        out.append((nodes[name], "rotation", ends if still else times, [rows[0], rows[0]] if still else rows))
    if moving:
        root, way, turn = nodes["WORLDSHJnt"], travel(motion), MOTIONS[motion].get("turn", 0)
        during = MOTIONS[motion].get("during")
        out.append((root, "translation", (ends[0], *during, ends[1]), [(0, 0, 0)] * 2 + [way] * 2) if during else (
            root, "translation", ends, [(0, 0, 0), way]))
        if turn:
            out[0] = root, "rotation", times, [euler(0, turn * t / ends[1]) for t in times]
    return out + [(nodes["ROOTSHJnt"], "translation", times, [hips for _, hips in poses])]

def keyed(node, keys, time, looped, at=(0, 0, 0), spin=(0, 0, 0)):
    """Tracks of one node from keys (second, x, y, z, pitch, yaw, roll), which are offsets from its place. `spin` turns it on
    top of that, in degrees a second."""
    frames = round(time * 30) if len(keys) > 1 or any(spin) else 1
    times = [time * i / frames for i in range(frames + 1)]
    rows = [curve(keys, 6, t, time if looped else 0) for t in times]
    return [(node, "translation", times, [add(at, row[:3]) for row in rows]),
            (node, "rotation", times, [euler(*add(row[3:], mul(spin, t))) for t, row in zip(times, rows)])]
