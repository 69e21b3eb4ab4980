/*
 * Listens to the log from its start and flashes the text of each error that has a message, unless
 * the preference turns this off. Blink restarts the animation for every such entry, so the latest
 * error replaces the one on show. Hide is the common way back to the resting state, after a tap,
 * before a new blink and at the animation's end.
 */
namespace Tesmira.Core;

/// <summary>Blinks when an error is logged, so that a tester notices it without the log. A tap dismisses it.</summary>
public sealed class ErrorNotification : Component
{
    private const float DurationSecond = 1.5f;
    private const int LoopCount = 4;

    [Authored]
    private readonly TextGraphic _titleText;

    [Authored]
    private readonly TextGraphic _detailText;

    [Inject]
    private readonly Preference _preference;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    private Tween? _blink;

    private CanvasGroup Group => Owner.Require<CanvasGroup>();

    internal static string DetailOf(LogEntry entry) => entry.Error is null ? entry.Message : $"{entry.Message}\n{entry.Error.StackTrace}";

    protected override void OnStart()
    {
        _titleText.Text = DebugViewLocalizer.GetString("error_notification_title");
        Owner.Require<Button>().Clicked.Subscribe(_ => Hide()).AddTo(this);
        App.Log.Written.Where(entry =>
                entry is { Level: LogLevel.Error, Message: not "" } && _preference.GetBool(PreferenceKey.DebugEnableErrorNotification, true)
            )
            .Subscribe(Blink)
            .AddTo(this);
    }

    private void Blink(LogEntry entry)
    {
        // Ends a running blink first, or two tweens would set the same alpha.
        Hide();
        _detailText.Text = _appDataHolder.MaskSecrets(DetailOf(entry));
        Group.TakesTouches = true;
        _blink = Tween
            .Value(0, 1, DurationSecond, alpha => Group.Alpha = alpha)
            .With(Ease.OutCirc)
            .Repeat(LoopCount, backAndForth: true)
            .BoundTo(this)
            .Then(Hide);
    }

    private void Hide()
    {
        _blink?.Kill();
        Group.Alpha = 0;
        // An invisible group would otherwise still catch touches meant for what lies beneath.
        Group.TakesTouches = false;
    }
}
