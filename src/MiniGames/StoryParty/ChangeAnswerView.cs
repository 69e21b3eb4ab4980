/*
 * Plays the opening of a turn as one timed sequence: the answerer's card, then the theme, then the
 * start stamp, each shown just for its own part. Cancelling leaves the sequence at the current
 * await, and the using scopes still close what is open.
 */
namespace Tesmira.MiniGames.ZoreDuzavuzade;

/// <summary>Announces who answers next, types their predicament out, and stamps the start.</summary>
public sealed class ChangeAnswerView : Component
{
    /// <summary>This and the next two count from the start of the phase. The steps of <see cref="PlayAsync"/> add up to them.</summary>
    public const float EffectDuration = 11;
    /// <summary>
    /// The card takes 0.25 + 2 + 0.25 + 0.5 = 3 seconds. The theme adds 5, which makes 8, and the
    /// stamp 2 + 1, which makes 11. Change a step and its constant together.
    /// </summary>
    public const float ShowThemaDelay = 3;
    public const float ShowStartEffectDelay = 8;

    [Authored]
    private readonly SceneObject _nextAnswerView;

    [Authored]
    private readonly SceneObject _themaRoot;

    [Authored]
    private readonly SceneObject _startImage;

    [Authored]
    private readonly PlayerIcon _userIcon;

    [Authored]
    private readonly TextGraphic _themaText;

    public async Task PlayAsync(Person answerer, string theme, CancellationToken cancel)
    {
        // The roster gives an empty name until the profile is fetched, which would leave the icon
        // without an initial. The copy keeps the placeholder out of the roster.
        _userIcon.Show(answerer.Name == "" ? answerer with { Name = "Name" } : answerer);
        using (_nextAnswerView.ShowUntilDisposed())
        {
            await _nextAnswerView.GrowAsync(0.5f, 1, 0.25f, Ease.OutBack, cancel);
            await App.Frame.Delay(2, cancel);
            await _nextAnswerView.GrowAsync(1, 0, 0.25f, Ease.OutCirc, cancel);
            await App.Frame.Delay(0.5f, cancel);
        }
        using var themeCard = _themaRoot.ShowUntilDisposed();
        // Clears the previous theme, which would show until the typing starts.
        _themaText.Text = "";
        await Task.WhenAll(
            _themaRoot.GrowAsync(0.5f, 1, 0.3f, Ease.OutBack, cancel),
            _themaText.Type(theme, 4).With(Ease.Linear).Finished(cancel),
            App.Frame.Delay(ShowStartEffectDelay - ShowThemaDelay, cancel)
        );
        using var stamp = _startImage.ShowUntilDisposed();
        await Task.WhenAll(
            _startImage.GrowAsync(5, 1, 0.5f, Ease.InCirc, cancel),
            _startImage.FadeAsync(0, 1, 0.5f, cancel),
            App.Frame.Delay(2, cancel)
        );
        await Task.WhenAll(
            _startImage.GrowAsync(1, 5, 0.25f, Ease.InCirc, cancel),
            _startImage.FadeAsync(1, 0, 0.25f, cancel),
            App.Frame.Delay(1, cancel)
        );
    }
}
