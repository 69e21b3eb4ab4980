namespace Tesmira.Desktop;

/// <summary>The animation of the user's own like: a heart that rises from the tapped point. Each is a copy of this one, which stays hidden.</summary>
internal sealed class RisingHeart : Component
{
    private const float Seconds = 1.3f;
    private const float Height = 230;
    private const float MaxSideways = 45;
    private const float MaxTilt = 20;

    public void RiseFrom(Vector2 screenPoint)
    {
        var heart = this.Copy(Owner.Parent!).Owner;
        heart.Active = true;
        heart.Rect.Position = heart.Parent!.Rect.FromScreen(screenPoint);
        heart.LocalAngles = new Vector3(0, 0, App.Random.Range(-MaxTilt, MaxTilt));
        var aside = App.Random.Range(-MaxSideways, MaxSideways);
        heart.PunchScale(new Vector3(0.5f), 0.4f, swings: 1);
        heart.Rect.MoveTo(heart.Rect.Position + new Vector2(aside, Height), Seconds).With(Ease.OutQuad).Then(() => heart.Destroy());
        heart.Require<CanvasGroup>().FadeTo(0, Seconds).With(Ease.InCubic);
    }
}
