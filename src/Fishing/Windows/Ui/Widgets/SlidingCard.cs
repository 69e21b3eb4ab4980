namespace Tesmira.Fishing;

/// <summary>A card that slides when its page changes: a copy with the old content slides out, and the card slides in with the new.</summary>
[Needs(typeof(CanvasGroup))]
public sealed class SlidingCard : Component
{
    private const float FadeDuration = 0.3f;
    private const float FadeOutDelay = 0.1f;
    private const float MoveAmount = 333;

    private Tween? _arrival;

    /// <param name="direction">1 for the next card, which comes from the right.</param>
    /// <param name="x">How far a swipe has already moved the card.</param>
    public Task Turn(int direction, float x = 0)
    {
        _arrival?.Complete();
        var old = this.Copy(Owner.Parent);
        old.Owner.SiblingIndex = Owner.SiblingIndex + 1;
        old.FadeOut(direction);
        var rect = Owner.Rect;
        var group = Owner.Require<CanvasGroup>();
        rect.Position += new Vector2((MoveAmount + x) * direction, 0);
        group.Alpha = 0;
        _arrival = new Sequence()
            .Wait(FadeOutDelay)
            .Append(group.FadeTo(1, FadeDuration).With(Ease.OutQuad))
            .Join(rect.MoveTo(rect.Position with { X = 0 }, FadeDuration).With(Ease.OutExpo))
            .BoundTo(this);
        return _arrival.Finished(Lifetime);
    }

    private void FadeOut(int direction)
    {
        var group = Owner.Require<CanvasGroup>();
        group.TakesTouches = false;
        group.FadeTo(0, FadeDuration).With(Ease.InQuad);
        Owner.Rect.MoveTo(Owner.Rect.Position - new Vector2(MoveAmount * direction, 0), FadeDuration).With(Ease.OutExpo);
        Owner.Destroy(FadeDuration);
    }
}
