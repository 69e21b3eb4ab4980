/*
 * Parses authored keys and gives their value at any time, through one Profile per axis. Read
 * closes a loop, the constructor repeats its keys on both sides, and At asks the three profiles.
 */
using System.Globalization;

namespace Tesmira.Content;

/// <summary>Three numbers over time, running smoothly through authored keys and, in a loop, across its end.</summary>
internal sealed class MotionTrack
{
    private readonly Profile[] _axes;

    private MotionTrack(IReadOnlyList<(float At, Vector3 Value)> keys, float? loop)
    {
        var all = keys.ToList();
        if (loop is { } length)
        {
            // With length 2 and keys at 0, 1 and 2, this adds -2 and -1 before and 3 and 4 after.
            // The conditions leave out the copies that would fall on 0 and 2 again.
            all.InsertRange(0, keys.Where(key => key.At < length).Select(key => (key.At - length, key.Value)));
            all.AddRange(keys.Where(key => key.At > 0).Select(key => (key.At + length, key.Value)));
        }
        // A single key is doubled with the same value, which makes the track constant.
        if (all.Count == 1)
            all.Add((all[0].At + 1, all[0].Value));
        _axes = [.. Enumerable.Range(0, 3).Select(axis => new Profile([.. all.Select(key => (key.At, key.Value[axis]))]))];
        // Judged by the authored keys, not the repeated ones.
        Moves = keys.Any(key => key.Value != keys[0].Value);
    }

    public bool Moves { get; }

    /// <summary>Reads "time:x,y,z time:x,y,z". A loop begins and ends with the same value.</summary>
    public static MotionTrack Read(string text, float? loop)
    {
        var keys = text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(ReadKey).ToList();
        // A last key already at the end keeps its own value.
        if (loop is { } length && keys.Count > 1 && keys[^1].At < length)
            keys.Add((length, keys[0].Value));
        return new MotionTrack(keys, keys.Count > 1 ? loop : null);
    }

    public Vector3 At(float time) => new(_axes[0][time], _axes[1][time], _axes[2][time]);

    private static (float At, Vector3 Value) ReadKey(string text)
    {
        var parts = text.Split(':');
        var numbers = parts[^1].Split(',').Select(number => float.Parse(number, CultureInfo.InvariantCulture)).ToArray();
        // A key without a time, such as "5,0,0", lies at 0.
        return (parts.Length > 1 ? float.Parse(parts[0], CultureInfo.InvariantCulture) : 0, new(numbers[0], numbers[1], numbers[2]));
    }
}
