using SkiaSharp;

namespace Tesmira.Content;

/// <summary>What happens in a little film. Its end leads back to its beginning, since films loop.</summary>
internal abstract class FilmScene(string title)
{
    public string Title => title;

    /// <summary>Draws a moment of the film, 100 units high, whatever the frame's height.</summary>
    /// <param name="time">From 0 to 1 over the film.</param>
    public abstract void Draw(FilmBrush brush, float time);

    /// <summary>Swings between -1 and 1, a whole number of times in the film.</summary>
    protected static float Wave(float time, int times, float phase = 0) => MathF.Sin(MathF.Tau * times * time + phase);

    /// <summary>Rises from 0 to 1 and falls again between two moments, else 0.</summary>
    protected static float Between(float time, float from, float to) =>
        time <= from || time >= to ? 0 : MathF.Sin(MathF.PI * (time - from) / (to - from));

    /// <summary>Multiples of the golden ratio spread evenly and form no rows.</summary>
    protected static float Spread(int index) => index * 0.618f % 1;
}
