namespace Tesmira.Content;

/// <summary>
/// The reverb of a small furnished room: four delay lines for the paths between the walls, which damp high frequencies. Each line feeds
/// the others.
/// </summary>
internal static class Reverb
{
    private const float Loudness = .16f;
    private const float Feedback = .74f;
    private const float Damping = .45f;

    /// <summary>The delays in samples. They are primes, because echoes that coincide would ring like a bell.</summary>
    private static readonly int[] Delays = [887, 1151, 1399, 1693];

    /// <summary>Adds the echo to a sound. A loop is played through twice, so that its beginning holds the echo of its end.</summary>
    public static void AddTo(float[] left, float[] right, bool loops)
    {
        var lines = Delays.Select(length => new float[length]).ToArray();
        var damped = new float[Delays.Length];
        var dryLeft = (float[])left.Clone();
        var dryRight = (float[])right.Clone();
        var rounds = loops ? 2 : 1;
        for (var moment = 0; moment < rounds * left.Length; moment++)
        {
            var i = moment % left.Length;
            var sum = 0f;
            for (var line = 0; line < Delays.Length; line++)
            {
                var echo = lines[line][moment % Delays[line]];
                damped[line] += (echo - damped[line]) * (1 - Damping);
                sum += damped[line];
            }
            for (var line = 0; line < Delays.Length; line++)
                lines[line][moment % Delays[line]] = (line % 2 == 0 ? dryLeft[i] : dryRight[i]) + (damped[line] - sum / 2) * Feedback;
            if (moment < (rounds - 1) * left.Length)
                continue;
            left[i] += (damped[0] + damped[3]) * Loudness;
            right[i] += (damped[1] - damped[2]) * Loudness;
        }
    }
}
