namespace Tesmira.MiniGames;

/// <summary>The movements of cards and banners. Each replaces the running one on the same object. A cancelled one stops where it is.</summary>
public static class PartyEffects
{
    /// <summary>By how much a card as wide as a narrow window can grow without losing its ends.</summary>
    public const float WideCardPunch = 0.08f;

    public static Task FadeAsync(this SceneObject card, float from, float to, float seconds, CancellationToken cancel)
    {
        var group = card.Require<CanvasGroup>();
        group.KillTweens();
        card.Active = true;
        group.Alpha = from;
        return group.FadeTo(to, seconds).Finished(cancel);
    }

    /// <summary>Fades in, stays, fades out and is hidden, also when it is cancelled.</summary>
    public static async Task FlashAsync(this SceneObject card, float fadeIn, float stay, float fadeOut, CancellationToken cancel)
    {
        using var hiding = card.ShowUntilDisposed();
        await card.FadeAsync(0, 1, fadeIn, cancel);
        await App.Frame.Delay(stay, cancel);
        await card.FadeAsync(1, 0, fadeOut, cancel);
    }

    public static Task GrowAsync(this SceneObject card, float from, float to, float seconds, Ease ease, CancellationToken cancel)
    {
        card.KillTweens();
        card.LocalScale = new Vector3(from, from, 1);
        return card.ScaleTo(new Vector3(to, to, 1), seconds).With(ease).Finished(cancel);
    }

    /// <summary>Drops the card to its position from the given height above it. If cancelled, the card jumps to its position.</summary>
    public static Task DropAsync(this SceneObject card, float height, float seconds, Ease ease, CancellationToken cancel)
    {
        var rest = card.Rect.Position;
        cancel.Register(() => card.Rect.Position = rest);
        card.Rect.Position = rest + new Vector2(0, height);
        return card.Rect.MoveTo(rest, seconds).With(ease).Finished(cancel);
    }

    public static Tween Punch(this SceneObject card, float amount, float seconds, int swings = 10, float elasticity = 1)
    {
        card.KillTweens();
        card.LocalScale = Vector3.One;
        return card.PunchScale(new Vector3(amount, amount, 0), seconds, swings, elasticity);
    }

    /// <summary>A banner jumps out, and its child "Glow" spreads from it.</summary>
    public static async Task AnnounceAsync(this SceneObject banner, float stay, CancellationToken cancel)
    {
        using var hiding = banner.ShowUntilDisposed();
        var glow = banner.Find("Glow")!;
        banner.Require<CanvasGroup>().Alpha = 1;
        glow.Active = false;
        await banner.GrowAsync(0, 1, 0.4f, Ease.InExpo, cancel);
        await Task.WhenAll(glow.GrowAsync(1, 1.5f, 0.4f, Ease.OutCirc, cancel), glow.FadeAsync(0.5f, 0, 0.4f, cancel));
        await App.Frame.Delay(stay, cancel);
        await banner.FadeAsync(1, 0, 0.5f, cancel);
    }

    /// <summary>Hides it now, and shows it after a while.</summary>
    public static async Task AppearAsync(this SceneObject control, float delay, CancellationToken cancel)
    {
        control.Active = false;
        await App.Frame.Delay(delay, cancel);
        control.Active = true;
    }

    public static IDisposable ShowUntilDisposed(this SceneObject card)
    {
        card.Active = true;
        return Disposable.Create(() =>
        {
            if (card != null)
                card.Active = false;
        });
    }
}
