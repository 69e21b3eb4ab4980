/*
 * Turns the text of an attribute or element into a typed value. Read handles enums itself and
 * passes other types to a table of readers, of which those for floats, vectors, curves and
 * gradients rest on Numbers. Unreadable text comes back as null, and the caller reports it, as
 * ObjectAttributes does. Numbers are parsed with the invariant culture, so a file means the same
 * on every machine.
 */
using System.Globalization;

namespace Engine;

/// <summary>How single values are written in files. The numbers of one value are separated by spaces.</summary>
internal static class AuthoredText
{
    /// <summary>
    /// Allows "-5", but neither " 5" nor "1,000".
    /// </summary>
    private const NumberStyles Whole = NumberStyles.AllowLeadingSign;

    /// <summary>
    /// Looked up by exact type. Each reader must return precisely its key's type, because callers
    /// test the boxed result against it. A uint is read as layer names, not as a number.
    /// </summary>
    private static readonly Dictionary<Type, Func<string, object?>> Readers = new()
    {
        [typeof(string)] = text => text,
        [typeof(bool)] = text => bool.TryParse(text, out var value) ? value : null,
        [typeof(int)] = text => int.TryParse(text, Whole, CultureInfo.InvariantCulture, out var value) ? value : null,
        [typeof(long)] = text => long.TryParse(text, Whole, CultureInfo.InvariantCulture, out var value) ? value : null,
        [typeof(uint)] = LayerSet,
        [typeof(float)] = text => Numbers(text, 1) is [var value] ? value : null,
        [typeof(double)] = text => double.TryParse(text, CultureInfo.InvariantCulture, out var value) ? value : null,
        [typeof(Vector2)] = text => Numbers(text, 2) is [var x, var y] ? new Vector2(x, y) : null,
        [typeof(Vector3)] = text => Numbers(text, 3) is [var x, var y, var z] ? new Vector3(x, y, z) : null,
        [typeof(Vector4)] = text => Numbers(text, 4) is [var x, var y, var z, var w] ? new Vector4(x, y, z, w) : null,
        [typeof(Quaternion)] = text => Numbers(text, 3) is [var x, var y, var z] ? Rotations.FromAngles(x, y, z) : null,
        [typeof(Rect)] = text => Numbers(text, 4) is [var x, var y, var width, var height] ? new Rect(x, y, width, height) : null,
        [typeof(Color)] = text => Color.TryParse(text, out var color) ? color : null,
        [typeof(Curve)] = ReadCurve,
        [typeof(Gradient)] = ReadGradient,
    };

    /// <summary>The value, or null if the text isn't a value of this type.</summary>
    public static object? Read(Type type, string text)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        // "A B" becomes "A,B", which sets both flags; "3" is refused.
        if (type.IsEnum)
            // Enum.TryParse takes numbers too, and wants commas between flags.
            return !int.TryParse(text, out _) && Enum.TryParse(type, text.Replace(' ', ','), ignoreCase: true, out var value) ? value : null;
        return Readers.TryGetValue(type, out var read) ? read(text) : null;
    }

    /// <summary>Exactly this many numbers, or null.</summary>
    public static float[]? Numbers(string text, int count)
    {
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var numbers = new float[count];
        // The length is compared first, so parts[i] can't run past the end.
        for (var i = 0; i < count; i++)
            if (parts.Length != count || !float.TryParse(parts[i], CultureInfo.InvariantCulture, out numbers[i]) || !float.IsFinite(numbers[i]))
                return null;
        return numbers;
    }

    private static object? LayerSet(string text)
    {
        var names = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        // One unknown name voids the whole set, rather than giving a partial mask.
        return names.All(name => AppHost.Current.Layers.IndexOf(name) >= 0) ? AppHost.Current.Layers.MaskOf(names) : null;
    }

    /// <summary>"time:value" for straight lines; "time:value:in:out" gives a key its own tangents.</summary>
    private static Curve? ReadCurve(string text)
    {
        // Counting colons makes gaps fail: "1::2" asks for three numbers but has two, so its key
        // is null.
        var keys = Array.ConvertAll(
            text.Split(' ', StringSplitOptions.RemoveEmptyEntries),
            key => Numbers(key.Replace(':', ' '), key.Count(':') + 1)
        );
        // Also refuses three numbers, a key with only one tangent.
        if (keys.Any(key => key is not { Length: 2 or 4 }))
            return null;
        return new Curve([
            .. keys.Select((key, i) => key is [var time, var value, var before, var after] ? new CurveKey(time, value, before, after) : Straight(i)),
        ]);

        CurveKey Straight(int i) => new(keys[i]![0], keys[i]![1], Slope(i - 1), Slope(i));

        // Slope of the line from key i to the next, and 0 beyond either end. For "0:0 2:4 3:4" the
        // middle key gets 2 before and 0 after.
        float Slope(int i) => i < 0 || i + 1 >= keys.Length ? 0 : (keys[i + 1]![1] - keys[i]![1]) / (keys[i + 1]![0] - keys[i]![0]);
    }

    private static Gradient? ReadGradient(string text)
    {
        var keys = new List<(float, Color)>();
        foreach (var key in text.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            // A key is "position:color" with exactly one colon; one bad key voids the gradient.
            if (key.Split(':') is not [var position, var name] || Numbers(position, 1) is not [var at] || !Color.TryParse(name, out var color))
                return null;
            keys.Add((at, color));
        }
        return new Gradient([.. keys]);
    }
}
