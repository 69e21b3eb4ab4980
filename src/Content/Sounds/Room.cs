namespace Tesmira.Content;

/// <summary>
/// The reverb of a small furnished room: four delay lines for the ways between the walls, which damp high frequencies. Each line feeds
/// the others.
/// </summary>
internal static class Room
{
    private const float Loudness = .16f;
    private const float Kept = .74f;
    private const float Dullness = .45f;

    /// <summary>The delays in samples. They are primes, because echoes that coincide would ring like a bell.</summary>
    private static readonly int[] Ways = [887, 1151, 1399, 1693];

    /// <summary>Adds the echo to a sound. A loop is played through twice, so that its beginning holds the echo of its end.</summary>
    public static void Fill(float[] left, float[] right, bool loops)
    {
        var walls = Ways.Select(length => new float[length]).ToArray();
        var dull = new float[Ways.Length];
        var dryLeft = (float[])left.Clone();
        var dryRight = (float[])right.Clone();
        var rounds = loops ? 2 : 1;
        for (var moment = 0; moment < rounds * left.Length; moment++)
        {
            var i = moment % left.Length;
            var sum = 0f;
            for (var way = 0; way < Ways.Length; way++)
            {
                var heard = walls[way][moment % Ways[way]];
                dull[way] += (heard - dull[way]) * (1 - Dullness);
                sum += dull[way];
            }
            for (var way = 0; way < Ways.Length; way++)
                walls[way][moment % Ways[way]] = (way % 2 == 0 ? dryLeft[i] : dryRight[i]) + (dull[way] - sum / 2) * Kept;
            if (moment < (rounds - 1) * left.Length)
                continue;
            left[i] += (dull[0] + dull[3]) * Loudness;
            right[i] += (dull[1] - dull[2]) * Loudness;
        }
    }
}
