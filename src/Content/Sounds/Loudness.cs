using static System.Math;

namespace Tesmira.Content;

/// <summary>How loud people find a sound, in LUFS as broadcasters measure it: the ear hears less bass and more treble than there is.</summary>
internal static class Loudness
{
    private const double BlockSeconds = .4;
    private const double StepSeconds = .1;

    /// <summary>Blocks with less than this share of the loudest one's energy are pauses and tails, which do not count.</summary>
    private const double Gate = .1;

    public static float Measure(float[] left, float[] right)
    {
        var energy = new double[left.Length + 1];
        AddEnergy(left, energy);
        AddEnergy(right, energy);
        for (var i = 1; i < energy.Length; i++)
            energy[i] += energy[i - 1];

        var block = (int)(BlockSeconds * Recording.SampleRate);
        var step = (int)(StepSeconds * Recording.SampleRate);
        var blocks = new List<double>();
        for (var start = 0; start == 0 || start + block < energy.Length; start += step)
            blocks.Add((energy[Min(start + block, energy.Length - 1)] - energy[start]) / block);
        var loudest = blocks.Max();
        return (float)(10 * Log10(blocks.Where(energyOfBlock => energyOfBlock >= loudest * Gate).Average()) - .691);
    }

    /// <summary>The two filters of ITU-R BS.1770: what the head adds above 1.5 kHz, and what the ear misses below 100 Hz.</summary>
    private static void AddEnergy(float[] channel, double[] energy)
    {
        var k = Tan(PI * 1681.974 / Recording.SampleRate);
        const double HeadGain = 1.584864;
        const double HeadMiddle = 1.258720;
        var head = new Filter(
            HeadGain + HeadMiddle * k / .7071752 + k * k,
            2 * (k * k - HeadGain),
            HeadGain - HeadMiddle * k / .7071752 + k * k,
            k,
            .7071752
        );
        k = Tan(PI * 38.13547 / Recording.SampleRate);
        var scale = 1 + k / .5003270 + k * k;
        var ear = new Filter(scale, -2 * scale, scale, k, .5003270);
        for (var i = 0; i < channel.Length; i++)
        {
            var filtered = ear.Next(head.Next(channel[i]));
            energy[i + 1] += filtered * filtered;
        }
    }

    private sealed class Filter(double b0, double b1, double b2, double k, double q)
    {
        private readonly double _scale = 1 + k / q + k * k;
        private double _first;
        private double _second;

        public double Next(double sample)
        {
            var result = b0 / _scale * sample + _first;
            _first = b1 / _scale * sample - 2 * (k * k - 1) / _scale * result + _second;
            _second = b2 / _scale * sample - (1 - k / q + k * k) / _scale * result;
            return result;
        }
    }
}
