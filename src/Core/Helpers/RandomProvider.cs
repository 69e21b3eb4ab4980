/*
 * Lets callers draw random numbers through an interface, whose implementation here forwards to
 * App.Random.
 */
namespace Tesmira.Core;

public interface IRandomProvider
{
    float Range(float minInclusive, float maxInclusive);

    /// <summary>
    /// Excludes the upper bound, unlike the float overload: Range(0, 3) asks for 0, 1 or 2.
    /// </summary>
    int Range(int minInclusive, int maxExclusive);
}

/// <summary>Draws from the app's one generator.</summary>
public sealed class RandomProvider : IRandomProvider
{
    public float Range(float minInclusive, float maxInclusive) => App.Random.Range(minInclusive, maxInclusive);

    public int Range(int minInclusive, int maxExclusive) => App.Random.Range(minInclusive, maxExclusive);
}
