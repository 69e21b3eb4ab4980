namespace Tesmira.Fishing;

public enum DamageEffectType
{
    Small,
    Middle,
    High,
    Special,
}

public static class VodoMathUtility
{
    public static string GetBoostValueFormat(long value) =>
        Math.Abs(value) switch
        {
            < 1_000 => $"x{value}",
            < 1_000_000 => $"x{value / 1_000}K",
            < 1_000_000_000 => $"x{value / 1_000_000}m",
            < 1_000_000_000_000 => $"x{value / 1_000_000_000}b",
            < 10_000_000_000_000_000 => $"x{value / 1_000_000_000_000}t",
            _ => "x999t+",
        };

    /// <summary>Seconds for counting up: the more the amount multiplies, the longer.</summary>
    public static float GetDoCountDuration(long fromValue, long toValue) =>
        (toValue / Math.Max(fromValue, 1)) switch
        {
            < 3 => 0,
            < 5 => 1,
            < 10 => 2,
            < 15 => 3,
            < 20 => 4,
            _ => 5,
        };

    public static DamageEffectType CalcDamageEffectType(long damage) =>
        damage switch
        {
            > 999 => DamageEffectType.Special,
            > 199 => DamageEffectType.High,
            > 149 => DamageEffectType.Middle,
            _ => DamageEffectType.Small,
        };

    public static Vector3 CalcPosOffsetY(SceneObject target, float offset) => target.Position + Vector3.UnitY * offset;

    /// <summary>An index into a ring of <paramref name="count"/> items: -1 is the last. 0 for an empty ring.</summary>
    public static int Wrap(int index, int count) => count == 0 ? 0 : (index % count + count) % count;

    /// <summary>The item at the index, else the first or the last.</summary>
    public static T? Nearest<T>(this IReadOnlyList<T> items, int index) => items.Count == 0 ? default : items[Math.Clamp(index, 0, items.Count - 1)];
}
