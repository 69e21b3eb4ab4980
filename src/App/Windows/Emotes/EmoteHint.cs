/*
 * Waits for the greeting, then shows a toast, unless a flag in Preference says that an earlier
 * start got that far.
 */
namespace Tesmira.Features;

/// <summary>Shows once, after the avatar's greeting, how to play emotes.</summary>
public sealed class EmoteHint : Component
{
    private const string ShownOnceKey = "emote_hint_shown_once";
    private const float SecondsToGreet = 2;
    private const float SecondsToRead = 6;

    [Authored]
    private readonly Toast _toast;

    [Inject]
    private readonly Preference _preference;

    protected override void OnStart()
    {
        if (!_preference.GetBool(ShownOnceKey))
            ShowAsync().Forget();
    }

    private async Task ShowAsync()
    {
        await App.Frame.Delay(SecondsToGreet, Lifetime);
        // Set after the delay but before the toast: leaving during the greeting keeps the hint for
        // next time.
        _preference.SetBool(ShownOnceKey, true);
        await _toast.ShowAsync(SecondsToRead, Lifetime);
    }
}
