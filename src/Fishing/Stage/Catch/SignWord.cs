namespace Tesmira.Fishing;

/// <summary>What a sign over the water says, such as "Tap to pull!".</summary>
public sealed class SignWord : Component, IWatchedSpot
{
    /// <summary>The part of its box, in each direction, that the letters fill.</summary>
    private static readonly Vector2 Letters = new(0.75f, 0.5f);

    public Rect? OnScreen
    {
        get
        {
            if (!Owner.ActiveInScene)
                return null;
            var box = Owner.Rect.OnScreen();
            var size = box.Size * Letters;
            var corner = box.Center - size / 2;
            return new Rect(corner.X, corner.Y, size.X, size.Y);
        }
    }
}
