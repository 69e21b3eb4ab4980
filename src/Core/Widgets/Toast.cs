namespace Tesmira.Core;

/// <summary>A short message that disappears by itself.</summary>
public sealed class Toast : Component
{
    private const float FadeSeconds = 0.2f;

    /// <param name="cancellationToken">Ends the wait without hiding the toast, so that another can take its place.</param>
    public async Task ShowAsync(float seconds, CancellationToken cancellationToken)
    {
        Owner.Require<FadeInAnimation>().StartAnimation(FadeSeconds);
        await App.Frame.Delay(seconds, cancellationToken);
        await Owner.Require<FadeOutAnimation>().StartAnimationAsync(FadeSeconds);
        Owner.Active = false;
    }
}
