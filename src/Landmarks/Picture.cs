namespace Tesmira.Landmarks;

/// <summary>The image that the models search: RGBA rows from the top. If <c>Mirrored</c>, they see it mirrored and return mirrored points.</summary>
public readonly record struct Picture(byte[] Pixels, int Width, int Height, bool Mirrored = false)
{
    /// <summary>A square that holds all of it.</summary>
    internal Roi Whole => new(new Vector2(Width, Height) / 2, Math.Max(Width, Height), 0);
}
