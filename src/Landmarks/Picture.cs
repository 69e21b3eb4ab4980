namespace Tesmira.Landmarks;

/// <summary>What the models look at: RGBA rows from the top. The points that are found in a mirrored picture are mirrored too.</summary>
public readonly record struct Picture(byte[] Pixels, int Width, int Height, bool Mirrored = false)
{
    /// <summary>A square that holds all of it.</summary>
    internal Roi Whole => new(new Vector2(Width, Height) / 2, Math.Max(Width, Height), 0);
}
