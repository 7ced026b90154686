"""Signal tools: filters, envelopes, rooms, loudness, files. Signals are numpy arrays at 44.1 kHz, 1.0 = full scale.

Filters are worked out on the spectrum, so numpy alone is enough. A filter is a text of steps:
"hp200 lp3000 bp900:5 pk2500:1:6 hs4000:0.7:3" = high-pass, low-pass, band-pass with quality 5, bell of
quality 1 and +6 dB, shelf of +3 dB above 4 kHz.
"""
import io
import subprocess
import wave
import zlib
import numpy as np

RATE = 44100

def generator(*name):
    """Random numbers that depend on the name only: same name, same sound."""
    return np.random.default_rng(zlib.crc32(repr(name).encode()))

def samples(seconds):
    return int(round(seconds * RATE))

def db(value):
    return 10 ** (value / 20)

def fast(n):
    """The next length that transforms quickly."""
    power = 1 << int(n - 1).bit_length()
    return next(power * part // 16 for part in (9, 10, 12, 15, 16) if power * part // 16 >= n)

def response(spec, f):
    """Complex gain of a filter text at the frequencies f."""
    total = np.ones(len(f), complex)
    for step in spec.split():
        values = [float(v) for v in step[2:].split(":")]
        centre, q, gain = values + [0, 0.707, 0][len(values):]
        s = 1j * f / centre
        a = db(gain / 2)
        under = 1 + s / q + s * s
        total *= {"lp": lambda: 1 / under, "hp": lambda: s * s / under, "bp": lambda: s / q / under,
                  "pk": lambda: (1 + s * a / q + s * s) / (1 + s / (a * q) + s * s),
                  "hs": lambda: a * (a * s * s + a ** 0.5 / q * s + 1) / (s * s + a ** 0.5 / q * s + a)}[step[:2]]()
    return total

def filtered(x, spec, wrap=False):
    """x through a filter; wrap: x is a loop, its end rings on into its start."""
    if not spec:
        return x
    n = len(x) if wrap else fast(len(x) + RATE // 5)
    return np.fft.irfft(np.fft.rfft(x, n) * response(spec, np.fft.rfftfreq(n, 1 / RATE)), n)[:len(x)]

def moving(x, gains, window=1024):
    """x through a filter that changes: gains(times, frequencies) gives one row of gains for each time."""
    hop = window // 2
    count = len(x) // hop + 2
    padded = np.concatenate([np.zeros(hop), x, np.zeros(window + hop)])
    shape = 0.5 - 0.5 * np.cos(2 * np.pi * np.arange(window) / window)
    frames = padded[np.arange(count)[:, None] * hop + np.arange(window)] * shape
    spectrum = np.fft.rfft(frames, 2 * window) * gains(np.arange(count) * hop / RATE, np.fft.rfftfreq(2 * window, 1 / RATE))
    out = np.zeros((count + 4) * hop)
    for i, frame in enumerate(np.fft.irfft(spectrum)):
        out[i * hop:i * hop + 2 * window] += frame
    return out[hop:hop + len(x)]

def wander(rng, n, rate, wrap=False):
    """Slow random curve, about -1 to 1, with `rate` turns a second."""
    count = max(4, int(n / RATE * rate * 2) + 2)
    points = rng.uniform(-1, 1, count)
    if wrap:
        points[-1] = points[0]
    at = np.linspace(0, count - 1, n, endpoint=False)
    i = at.astype(int)
    t = at - i
    t = t * t * (3 - 2 * t)
    return points[i] * (1 - t) + points[np.minimum(i + 1, count - 1)] * t

def fading(n, attack, t60):
    """Rise in `attack` seconds, then fall by 60 dB in `t60` seconds."""
    t = np.arange(n) / RATE
    return np.sin(np.clip(t / max(attack, 1e-4), 0, 1) * np.pi / 2) ** 2 * 10 ** (-3 * np.maximum(t - attack, 0) / t60)

def add(out, x, at, gain=1.0):
    """Mix x into out from sample `at`; what doesn't fit is left out."""
    end = min(len(out), at + len(x))
    if end > at >= 0:
        out[at:end] += x[:end - at] * gain

# Rooms: seconds of fall at low, middle and high frequencies; echoes (milliseconds, dB); filter; loudness against the dry sound.
ROOMS = {
    "hut": ((0.22, 0.3, 0.16), [(7, -6), (11, -8), (17, -10)], "hp180 lp6000", -15),
    "yard": ((0.4, 0.6, 0.3), [(23, -4), (37, -7), (61, -9), (90, -12)], "hp160 lp5000", -15),
    "street": ((1.0, 1.5, 0.7), [(70, -2), (118, -4), (190, -8), (275, -13), (390, -18)], "hp120 lp3200", -11),
    "far": ((2.2, 2.2, 0.8), [(45, -3), (130, -3), (240, -6)], "hp100 lp1800", 3),
    "hall": ((2.2, 2.0, 1.0), [(19, -8), (31, -9), (47, -11)], "hp160 lp5500", -12),
}
_rooms = {}

def room_answer(name, side):
    if (name, side) not in _rooms:
        falls, echoes, spec, gain = ROOMS[name]
        rng = generator("room", name, side)
        n = samples(max(falls) * 1.1)
        t = np.arange(n) / RATE
        out = np.zeros(n)
        for fall, band in zip(falls, ("lp400", "hp400 lp2500", "hp2500")):
            out += filtered(rng.standard_normal(n), band) * 10 ** (-3 * t / fall) * np.clip(t / 0.02, 0, 1)
        out /= np.sqrt(np.sum(out ** 2))
        for delay, level in echoes:  # an echo is a short cloud, not a copy
            at = samples(delay / 1000 * rng.uniform(0.96, 1.04))
            cloud = rng.standard_normal(60) * np.hanning(60)
            add(out, cloud / np.sqrt(np.sum(cloud ** 2)), at, db(level))
        out = filtered(out, spec)
        _rooms[name, side] = out / np.sqrt(np.sum(out ** 2)) * db(gain)
    return _rooms[name, side]

def in_room(x, name, side=0, wrap=False):
    """x with its room; wrap: a loop whose room rings on into its start, else the sound grows longer."""
    answer = room_answer(name, side)
    n = len(x) if wrap else fast(len(x) + len(answer))
    if wrap and len(answer) > n:
        answer = answer[:n]
    wet = np.fft.irfft(np.fft.rfft(x, n) * np.fft.rfft(answer, n), n)
    wet[:len(x)] += x
    return wet[:len(x) if wrap else len(x) + len(answer)]

def loudness(x):
    """LUFS after ITU-R BS.1770 for one signal or (2, n); blocks of 50 ms, so that short effects can be measured too."""
    x = np.atleast_2d(x)
    block = RATE // 20
    power = 0
    for side in x:
        side = np.concatenate([side, np.zeros(-len(side) % block)])
        weighted = filtered(side, "hp38:0.5 hs1682:0.707:4")
        power = power + np.mean(weighted.reshape(-1, block) ** 2, axis=1)
    power = power[power > power.max() * 0.01]
    return -0.691 + 10 * np.log10(np.mean(power[power > np.mean(power) * 0.1]) + 1e-12)

def limited(x, ceiling):
    """Turns peaks down smoothly, all sides alike, a few milliseconds ahead."""
    x = np.atleast_2d(x)
    block = 32
    n = x.shape[1]
    size = fast(n)
    between = np.fft.irfft(np.fft.rfft(x, size) * np.exp(1j * np.pi * np.arange(size // 2 + 1) / size), size)[:, :n]  # half a sample on
    peaks = np.pad(np.maximum(np.abs(x), np.abs(between)), ((0, 0), (0, -n % block))).max(axis=0).reshape(-1, block).max(axis=1)
    need = np.minimum(1, ceiling / np.maximum(peaks, 1e-9))
    near = np.pad(need, 3, constant_values=1)
    low = np.min([near[i:i + len(need)] for i in range(7)], axis=0)
    wide = np.pad(low, 2, mode="edge")
    gain = np.mean([wide[i:i + len(need)] for i in range(5)], axis=0)
    return x * np.interp(np.arange(n), np.arange(len(gain)) * block + block / 2, gain)

def mastered(x, target, ceiling=-1.8, squeeze=8.0):
    """To a loudness in LUFS; peaks may lose at most `squeeze` dB, else the sound stays quieter."""
    x = np.atleast_2d(x)
    for _ in range(3):
        x = x * min(db(target - loudness(x)), db(ceiling + squeeze) / np.abs(x).max())
        x = limited(x, db(ceiling))
    return x

def trimmed(x, floor=-62):
    """(sides, n) without its inaudible end, with soft edges."""
    loud = np.nonzero(np.abs(x).max(axis=0) > np.abs(x).max() * db(floor))[0]
    x = x[:, :loud[-1] + 1].copy()
    edge = min(samples(0.02) if x.shape[1] > 8000 else samples(0.006), x.shape[1] // 3)
    x[:, -edge:] *= np.cos(np.linspace(0, np.pi / 2, edge)) ** 2
    x[:, :24] *= np.linspace(0, 1, 24)
    return x

def looped(x, n):
    """The first n samples of a longer signal, so that the end runs on into the start."""
    out, rest = x[:n].copy(), x[n:n + RATE]
    if len(rest) < RATE // 4:  # single strokes: the last one rings on
        out[:len(rest)] += rest
        return out
    t = np.linspace(0, np.pi / 2, len(rest))  # steady noise: both ends blend
    out[:len(rest)] = out[:len(rest)] * np.sin(t) + rest * np.cos(t)
    return out

def save(path, x):
    """Writes Ogg Vorbis: a tenth of the size, and loops stay exact to the sample."""
    x = np.atleast_2d(x)
    wave_file = io.BytesIO()
    with wave.open(wave_file, "wb") as file:
        file.setparams((len(x), 2, RATE, 0, "NONE", ""))
        file.writeframes(np.round(np.clip(x.T, -1, 1) * 32767).astype("<i2").tobytes())
    subprocess.run(["oggenc", "--quiet", "--quality", "4", "--serial", "1", "--output", str(path), "-"], input=wave_file.getvalue(), check=True)
