/*
 * Collects waves per object with Add, then samples them into keyed tracks when Clips is
 * enumerated. Waves are grouped by clip name, then by object and rest position; each such group
 * gets one track for its combined turns and one for its summed moves, each only if some wave needs
 * it. Waves must be added before the enumeration starts, since it groups what the list holds then.
 */
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>Turns the waves of a model into looping clips, one for each name.</summary>
internal sealed class WaveClips
{
    private const int KeysPerPeriod = 16;

    private readonly List<(string Object, Vector3 AtRest, Wave Wave)> _waves = [];

    public void Add(string name, Vector3 rest, IEnumerable<Wave> waves) => _waves.AddRange(waves.Select(wave => (name, rest, wave)));

    /// <summary>A clip lasts as long as its slowest wave; the others are fitted in a whole number of times.</summary>
    public IEnumerable<(string Name, XElement Clip)> Clips()
    {
        foreach (var waves in _waves.GroupBy(entry => entry.Wave.Clip))
        {
            var length = waves.Max(entry => entry.Wave.Seconds);
            var clip = Xml.Element("AnimationClip", ("name", waves.Key), ("loop", true));
            foreach (var objectWaves in waves.GroupBy(entry => (entry.Object, entry.AtRest), entry => entry.Wave))
            {
                // The object's fastest wave sets the key count, so each of its periods gets 16
                // steps: three periods give 48.
                var keys = KeysPerPeriod * objectWaves.Max(Periods);
                if (objectWaves.Any(wave => wave.Angles != default))
                    Track("Angles", at => Signed(objectWaves.Aggregate(Quaternion.Identity, (all, wave) => all * Turn(wave, Swing(wave, at)))));
                if (objectWaves.Any(wave => wave.Move != default))
                    Track(
                        "Position",
                        at =>
                            objectWaves.Aggregate(
                                objectWaves.Key.AtRest,
                                (all, wave) => all + Vector3.TransformNormal(wave.Move, wave.Axes) * Swing(wave, at)
                            )
                    );

                void Track(string member, Func<float, Vector3> valueAt)
                {
                    // The extra key is at 1, where each wave has finished whole periods, so the
                    // last value matches the first and the loop has no jump.
                    var texts =
                        from key in Enumerable.Range(0, keys + 1)
                        let value = valueAt((float)key / keys)
                        select $"{length * key / keys:0.####}:{value.X:0.####},{value.Y:0.####},{value.Z:0.####}";
                    clip.Add(
                        Xml.Element(
                            "Track",
                            ("object", objectWaves.Key.Object),
                            ("member", member),
                            ("blend", "Linear"),
                            ("keys", string.Join(' ', texts))
                        )
                    );
                }
            }
            yield return (waves.Key, clip);

            // In a clip of 4 seconds, a wave of 1.5 seconds gives 2.67, so it runs 3 times and is
            // slightly sped up.
            int Periods(Wave wave) => (int)MathF.Round(length / wave.Seconds);

            float Swing(Wave wave, float at) => MathF.Sin((at * Periods(wave) + wave.Phase) * MathF.Tau);
        }
    }

    /// <summary>The clip interpolates between keys in degrees, so a little to the left must not read as 359.</summary>
    private static Vector3 Signed(Quaternion turn)
    {
        var angles = Engine.Rotations.ToAngles(turn);
        // 350 / 360 rounds to 1, so 350 becomes -10.
        return angles - 360 * Vector3.Round(angles / 360);
    }

    private static Quaternion Turn(Wave wave, float swing)
    {
        var turn = Engine.Rotations.FromAngles(wave.Angles * swing);
        var axis = new Vector3(turn.X, turn.Y, turn.Z);
        // Normalizing a vanishing axis would give NaN.
        if (axis.Length() < 1e-6f)
            return Quaternion.Identity;
        // The vector part keeps its length, so the angle stays; axes that mirror have a negative
        // determinant, which reverses the turn.
        return new(Vector3.Normalize(Vector3.TransformNormal(axis, wave.Axes)) * axis.Length() * MathF.Sign(wave.Axes.GetDeterminant()), turn.W);
    }
}
