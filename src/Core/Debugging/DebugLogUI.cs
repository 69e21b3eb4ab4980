/*
 * Builds a log window with a row of switches, a toggle for error notifications and a column of
 * messages. Build wires it once, on creation; from then on each log entry passes a filter, is
 * masked and goes to DebugTextLog in its level's colour. The switches act through callbacks, while
 * lasting choices go to Preference.
 */
namespace Tesmira.Core;

/// <summary>Shows the log inside the app, beginning when this window is first opened.</summary>
public sealed class DebugLogUI : DebugPanel
{
    private const int LogCount = 100;

    [Inject]
    private readonly Preference _preference;

    private bool _isPlaying = true;

    protected override void Build()
    {
        Title.Text = Text("show_debug_log_window");
        InfoText.Owner.Active = false;
        var buttons = Content.AddRow();
        // ErrorNotification reads this key anew for each error, so a change counts from the next
        // one.
        Content.AddToggle(
            "error_notification",
            Text("error_notification"),
            _preference.GetBool(PreferenceKey.DebugEnableErrorNotification, true),
            isOn => Store(PreferenceKey.DebugEnableErrorNotification, isOn)
        );
        var textLog = new DebugTextLog(Content.AddColumn("Messages"), LogCount);
        AddSwitch(buttons, "debug_log_stop", "debug_log_play", isOn => _isPlaying = isOn);
        buttons.AddButton("debug_log_clear", textLog.Clear);
        AddSwitch(buttons, "debug_log_ignore_raycast", "debug_log_receive_raycast", TakeTouches);
        // Entries that arrive while stopped are dropped, not kept for later. Masking runs on the
        // joined text, so it covers the stack trace too.
        App.Log.Written.Where(entry => _isPlaying && entry.Message != "")
            .Subscribe(entry => textLog.AddText(Masked(ErrorNotification.DetailOf(entry)), ColorOf(entry.Level)))
            .AddTo(this);
    }

    protected override void Close()
    {
        base.Close();
        Store(PreferenceKey.DebugLogFirstOpen, false);
    }

    private static Color ColorOf(LogLevel level) =>
        level switch
        {
            LogLevel.Error => new Color(1, 0, 0),
            LogLevel.Warning => new Color(0.66f, 0.39f, 0), // yellow, dark enough for the white panel
            _ => Color.Black,
        };

    /// <summary>Adds two buttons, of which only the one that would change something is shown.</summary>
    private static void AddSwitch(SceneObject row, string offKey, string onKey, Action<bool> set)
    {
        Button? on = null;
        Button? off = null;
        off = row.AddButton(offKey, () => Switch(false));
        on = row.AddButton(onKey, () => Switch(true));
        // The switch starts as on without calling set, so the caller's own state must begin that
        // way, as _isPlaying does.
        on.Owner.Active = false;

        void Switch(bool isOn)
        {
            off!.Owner.Active = isOn;
            on!.Owner.Active = !isOn;
            set(isOn);
        }
    }

    /// <summary>
    /// Changes the body image and the list's hit area but no button, since a click on the other
    /// button is the way back.
    /// </summary>
    private void TakeTouches(bool takes)
    {
        var body = Owner.Find("Body")!.Require<Image>();
        body.HitTarget = takes;
        body.Alpha = takes ? 1 : 0.7f;
        List.Owner.Require<HitArea>().HitTarget = takes;
    }

    private void Store(string key, bool value)
    {
        _preference.SetBool(key, value);
        _preference.SyncSave();
    }
}
