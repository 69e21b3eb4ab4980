namespace Engine;

/// <summary>One playing sound. The main thread starts it and changes its settings; the mixer plays it, usually on another thread.</summary>
internal sealed class Voice(AudioClip clip) : IAudioStream
{
    private readonly short[] _samples = clip.Samples;
    private readonly int _channels = clip.Channels;
    private readonly int _frames = clip.Frames;
    private readonly double _rate = (double)clip.SampleRate / Mixer.SampleRate;
    private double _frame;
    private int _delay;
    private long _mixedFrames;

    /// <summary>The volume at the end of the last samples; -1 before the first ones, so that the beginning of a sound is not faded in.</summary>
    private float _gain = -1;

    public AudioClip Clip => clip;

    /// <summary>Seconds until it begins; negative when it has begun.</summary>
    public double SecondsToStart => (double)(_delay - _mixedFrames) / Mixer.SampleRate;

    /// <summary>Less than 1 for one of several equal sounds that begin together.</summary>
    public float Share { get; set; } = 1;

    /// <summary>This and the following properties are used by both threads without a lock: a value that comes a moment late does no harm.</summary>
    public AudioGroup? Group { get; set; }
    public float Volume { get; set; } = 1;
    public float Pitch { get; set; } = 1;
    public bool Loop { get; set; }

    /// <summary>False once it has ended or was stopped. The mixer then fades it out, since a sound cut short clicks.</summary>
    public bool Playing { get; private set; } = true;

    /// <summary>In seconds.</summary>
    public double Position => _frame / clip.SampleRate;

    public void Start(double position, double delay)
    {
        _frame = Math.Clamp(position * clip.SampleRate, 0, _frames);
        _delay = (int)(delay * Mixer.SampleRate);
        if (_frame > 0)
            _gain = 0; // begun inside a sound: fade in
    }

    public void Stop() => Playing = false;

    /// <summary>Adds the next samples to the output; false when nothing is left to hear.</summary>
    public bool AddTo(Span<float> output)
    {
        var waiting = Math.Min(_delay, output.Length / 2);
        _delay -= waiting;
        output = output[(waiting * 2)..];
        _mixedFrames += output.Length / 2;
        if (output.Length == 0)
            return Playing;

        var group = Group;
        var goal = Playing ? Volume * Share * (group == null ? 1 : group.Volume) : 0;
        var gain = _gain < 0 ? goal : _gain;
        var gainStep = (goal - gain) / (output.Length / 2);
        _gain = goal;
        var step = Math.Max(Pitch, 0) * _rate;
        for (var i = 0; i < output.Length; i += 2)
        {
            if (_frame >= _frames && !StartOver())
            {
                Playing = false;
                return false;
            }
            var (left, right) = Read();
            output[i] += left * gain;
            output[i + 1] += right * gain;
            gain += gainStep;
            _frame += step;
        }

        return Playing;
    }

    private bool StartOver()
    {
        if (!Loop || _frames == 0)
            return false;
        _frame %= _frames;
        return true;
    }

    private (float Left, float Right) Read()
    {
        var frame = (int)_frame;
        var t = (float)(_frame - frame);
        if (t == 0)
            return (Sample(frame, 0), Sample(frame, 1));
        var previous = frame - 1;
        var next = frame + 1;
        var after = frame + 2;
        if (previous < 0 || after >= _frames)
        {
            previous = WrapOrClamp(previous);
            next = WrapOrClamp(next);
            after = WrapOrClamp(after);
        }
        var left = Interpolate(Sample(previous, 0), Sample(frame, 0), Sample(next, 0), Sample(after, 0), t);
        return (left, _channels == 1 ? left : Interpolate(Sample(previous, 1), Sample(frame, 1), Sample(next, 1), Sample(after, 1), t));
    }

    /// <summary>The frame that is heard beyond an end: from the other end when the sound repeats, else the last one.</summary>
    private int WrapOrClamp(int frame) => Loop ? (frame + _frames) % _frames : Math.Clamp(frame, 0, _frames - 1);

    private float Sample(int frame, int channel) => _samples[frame * _channels + (_channels == 1 ? 0 : channel)] * (1f / short.MaxValue);

    /// <summary>A cubic curve through four samples: much cleaner than a straight line, hardly slower.</summary>
    private static float Interpolate(float a, float b, float c, float d, float t)
    {
        var slope = (c - a) / 2;
        var bend = a - 2.5f * b + 2 * c - d / 2;
        var twist = (d - a) / 2 + 1.5f * (b - c);
        return ((twist * t + bend) * t + slope) * t + b;
    }
}
