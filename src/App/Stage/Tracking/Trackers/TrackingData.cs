using System.Globalization;

namespace Tesmira.Features;

/// <summary>One record of the host's tracker.</summary>
/// <param name="Position">In the host's camera image: X to the left, Y down, Z towards the camera.</param>
/// <param name="Euler">In degrees: nod, turn and lean.</param>
/// <param name="RawEulerY">The raw turn, for deciding what to smooth.</param>
/// <param name="Eyes">How open the left and the right eye are.</param>
/// <param name="Look">The weights of up, down, left and right.</param>
public readonly record struct TrackingData(
    Vector3 Position,
    Vector3 Euler,
    float RawEulerY,
    Vector2 Eyes,
    Vector4 Look,
    float Jaw,
    float Smile,
    float Funnel
)
{
    /// <summary>Eyes whose offset is no larger than this count as looking ahead.</summary>
    public const float LookDeadZone = 3;
    private const int FieldCount = 16;
    private static readonly Vector4 MaxLook = new(0.6f, 0.6f, 0.7f, 0.7f);

    /// <summary>
    /// Reads 16 numbers: position (3), eyes (2), jaw, angles (3), the offsets of both eyes (4), raw turn, smile, funnel. Null for
    /// anything else.
    /// </summary>
    public static TrackingData? Parse(ReadOnlySpan<char> text)
    {
        Span<float> f = stackalloc float[FieldCount];
        var count = 0;
        foreach (var word in text.Split(' '))
        {
            if (count == FieldCount || !float.TryParse(text[word], CultureInfo.InvariantCulture, out f[count]) || !float.IsFinite(f[count]))
                return null;
            count++;
        }
        if (count < FieldCount)
            return null;
        var right = (f[9] + f[11]) / 2;
        var down = (f[10] + f[12]) / 2;
        var look = Vector4.Clamp(new Vector4(-down, down, -right, right) - new Vector4(LookDeadZone), Vector4.Zero, MaxLook);
        return new TrackingData(new Vector3(f), new Vector3(f[6..]), f[13], new Vector2(f[3..]), look, f[5], f[14], f[15]);
    }

    public static TrackingData Lerp(TrackingData a, TrackingData b, float t)
    {
        t = Math.Clamp(t, 0, 1);
        return new TrackingData(
            Vector3.Lerp(a.Position, b.Position, t),
            Vector3.Lerp(a.Euler, b.Euler, t),
            float.Lerp(a.RawEulerY, b.RawEulerY, t),
            Vector2.Lerp(a.Eyes, b.Eyes, t),
            Vector4.Lerp(a.Look, b.Look, t),
            float.Lerp(a.Jaw, b.Jaw, t),
            float.Lerp(a.Smile, b.Smile, t),
            float.Lerp(a.Funnel, b.Funnel, t)
        );
    }

    /// <summary>The newest head with the mean expression of the last records.</summary>
    public static TrackingData PartsAverage(IReadOnlyList<TrackingData> records, int size) =>
        Mean(records, Math.Clamp(size, 1, records.Count)) with
        {
            Position = records[^1].Position,
            Euler = records[^1].Euler,
            RawEulerY = records[^1].RawEulerY,
        };

    /// <summary>The mean of all, but for the mouth, which has to keep up with speech.</summary>
    public static TrackingData CustomAverage(IReadOnlyList<TrackingData> records)
    {
        var recent = Mean(records, 2);
        return Mean(records, records.Count) with { Jaw = records[^1].Jaw, Smile = recent.Smile, Funnel = recent.Funnel };
    }

    public override string ToString() =>
        FormattableString.Invariant(
            $"{Position.X} {Position.Y} {Position.Z} {Eyes.X} {Eyes.Y} {Jaw} {Euler.X} {Euler.Y} {Euler.Z} {RawEulerY} {Smile} {Funnel}"
        );

    private static TrackingData Mean(IReadOnlyList<TrackingData> records, int count)
    {
        var mean = records[^1];
        for (var i = 2; i <= count; i++)
            mean = Lerp(mean, records[^i], 1f / i);
        return mean;
    }
}
