namespace Tesmira.Desktop;

/// <summary>The animation of the user's own like: a heart that rises from the tapped point. Each is a copy of this one, which stays hidden.</summary>
internal sealed class RisingHeart : Component
{
    private const float Seconds = 1.3f;
    private const float Height = 230;
    private const float MaxSideways = 45;
    private const float MaxTilt = 20;

    /// <summary>From its middle to the window's edge: the heart is still whole there, also tilted.</summary>
    private const float MinDistanceToEdge = 40;

    public void RiseFrom(Vector2 screenPoint)
    {
        var heart = this.Copy(Owner.Parent!).Owner;
        heart.Active = true;
        var area = heart.Parent!.Rect.Area;
        var start = heart.Parent.Rect.FromScreen(screenPoint);
        heart.Rect.Position = start with { X = KeepInside(start.X) };
        heart.LocalAngles = new Vector3(0, 0, App.Random.Range(-MaxTilt, MaxTilt));
        var aside = App.Random.Range(-MaxSideways, MaxSideways);
        heart.PunchScale(new Vector3(0.5f), 0.4f, swings: 1);
        var end = new Vector2(KeepInside(start.X + aside), start.Y + Height);
        heart.Rect.MoveTo(end, Seconds).With(Ease.OutQuad).Then(() => heart.Destroy());
        heart.Require<CanvasGroup>().FadeTo(0, Seconds).With(Ease.InCubic);

        float KeepInside(float x) => Math.Clamp(x, area.Min.X + MinDistanceToEdge, area.Max.X - MinDistanceToEdge);
    }
}
