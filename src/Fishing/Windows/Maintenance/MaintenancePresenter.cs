/*
 * Turns the events of MaintenanceWatch into a count-down and a dialog, and keeps viewers in step
 * with the owner. Initialize has to run first, since it creates the synchronized values and the
 * subscriptions. Both sides open the dialog on OnBegun; a viewer also opens it when the owner's
 * message key arrives, and closes it when the owner's progress says so. The token source in
 * _dialog ties this together: it marks a dialog as open or waiting, and cancelling it ends the
 * wait.
 */
namespace Tesmira.Fishing;

public enum MaintenanceDialogProgress
{
    /// <summary>
    /// Has the value 0, the default of an int, so a progress that nobody has written yet reads as a
    /// check still running.
    /// </summary>
    CheckNow,
    NotMaintenance,
    Open,
    Close,
}

/// <summary>Counts down to a maintenance and shows its dialog. When the owner closes it, the others' dialogs close too and the game ends.</summary>
public sealed class MaintenancePresenter(MaintenanceWatch watch, MaintenanceView view, HideViewReasonManager hideViewReasonManager) : IDisposable
{
    private const string AnnouncementKey = "common_label_maintenance_announcement";

    private readonly CompositeDisposable _subscriptions = [];
    private SynchronizedValue<int> _progress = null!;
    private SynchronizedValue<string> _messageKey = null!;
    private SynchronizedValue<TimeSpan> _remainTime = null!;
    /// <summary>
    /// Set as soon as an opening is accepted, thus also while the dialog still waits for its turn.
    /// It both keeps a second dialog out and lets CloseDialog end the first.
    /// </summary>
    private CancellationTokenSource? _dialog;
    private Action _endGame = null!;
    private CancellationToken _token;
    private bool _isOwner;

    public bool IsShowingDialog => _dialog is not null;
    public ReadOnlyReactiveProperty<int> OnChangeProgress => _progress.GetReactivePropertyOfHost();
    public ReadOnlyReactiveProperty<string> OnChangeTextLangKeyOfMessage => _messageKey.GetReactivePropertyOfHost();
    public ReadOnlyReactiveProperty<TimeSpan> OnChangeRemainTime => _remainTime.GetReactivePropertyOfPlayer();

    private MaintenanceDialogProgress Progress
    {
        get => (MaintenanceDialogProgress)OnChangeProgress.CurrentValue;
        // Writes by a viewer are dropped here, so the code shared by both sides can set the
        // progress without asking who runs it.
        set
        {
            if (_isOwner)
                _progress.SetValue((int)value);
        }
    }

    /// <param name="restartSession">Called when a maintenance is over or called off.</param>
    public void Initialize(bool isOwner, Action endGameCallback, Action restartSession, CancellationToken token)
    {
        _isOwner = isOwner;
        _endGame = endGameCallback;
        _token = token;
        _progress = Synchronized.Retained<int>("MaintenancePresenter_MaintenanceProgress");
        _messageKey = Synchronized.Retained("MaintenancePresenter_TextLangKeyOfMessage", "");
        _remainTime = Synchronized.Retained<TimeSpan>("MaintenancePresenter_RemainTime");
        // Comes before the subscriptions, so that a maintenance reported at once is not
        // overwritten with CheckNow.
        ResetMaintenance();
        watch.OnChangeRemainTime.Subscribe(_remainTime.SetValue).AddTo(_subscriptions);
        watch.OnBegun.Subscribe(notice => OpenMaintenanceDialog(notice.TitleKey, notice.MessageKey).Forget()).AddTo(_subscriptions);
        watch.OnEnded.Subscribe(_ => Restart(restartSession)).AddTo(_subscriptions);
        // The owner's time is as old as the owner's response. A viewer who joins later gets the current one with their own responses.
        OnChangeRemainTime
            .Merge(watch.OnChangeRemainTime.Skip(1))
            .DistinctUntilChanged()
            .Subscribe(time => view.ShowRemainTime(time).Forget())
            .AddTo(_subscriptions);
        if (isOwner)
            return;
        OnChangeTextLangKeyOfMessage
            .DistinctUntilChanged()
            .Where(static key => !string.IsNullOrEmpty(key))
            .Subscribe(key => OpenMaintenanceDialog(AnnouncementKey, key).Forget())
            .AddTo(_subscriptions);
        // Skip(1) drops the value replayed on subscribing; later changes count. CheckNow arrives
        // when the owner restarts after a maintenance, Close when the owner has dismissed the
        // dialog. Open and NotMaintenance leave the viewer's dialog alone.
        OnChangeProgress
            .DistinctUntilChanged()
            .Skip(1)
            .Where(_ => Progress is MaintenanceDialogProgress.CheckNow or MaintenanceDialogProgress.Close)
            .Subscribe(_ => CloseDialog())
            .AddTo(_subscriptions);
    }

    /// <summary>The owner asks the server; the others wait until the owner knows.</summary>
    public async Task InformMaintenances()
    {
        // A viewer goes on as soon as the progress leaves CheckNow, whatever it becomes. The owner
        // looks at _dialog after the request, because a dialog may have opened meanwhile and its
        // Open must not be replaced by NotMaintenance.
        if (!_isOwner)
            await App.Frame.Until(() => Progress != MaintenanceDialogProgress.CheckNow, _token);
        else if (!await watch.InformMaintenances(_token) && _dialog is null)
            Progress = MaintenanceDialogProgress.NotMaintenance;
    }

    public async Task OpenMaintenanceDialog(string titleKey, string messageKey)
    {
        // On a viewer, OnBegun and the owner's key can both ask for the same dialog. The first one
        // wins.
        if (_dialog is not null)
            return;
        // Linked, so the dialog ends with the game's token as well as through CloseDialog. The
        // local variable keeps the source at hand for the waits below, even if the field changes
        // meanwhile.
        var dialog = CancellationTokenSource.CreateLinkedTokenSource(_token);
        _dialog = dialog;
        hideViewReasonManager.Add(HideViewReason.OpenMaintenanceDialog, () => Progress == MaintenanceDialogProgress.Close);
        Progress = MaintenanceDialogProgress.Open;
        // Sending the key is what opens the dialog for viewers whose own watch has not reported
        // the maintenance.
        if (_isOwner)
            _messageKey.SetValue(messageKey);
        // The server's own texts are missing when it was down from the start.
        var message = GameLocalizer.TryGetString(messageKey, out var text) ? text : GameLocalizer.GetString("common_message_under_maintenance");
        await Interruption.WaitForTurnAsync(dialog.Token, evenIfBusy: true);
        // A cancelled token makes this wait throw, so the lines below run when the dialog was
        // closed, not when the maintenance was called off. A called-off maintenance therefore does
        // not end the game.
        await view.ShowInMaintenanceDialog(GameLocalizer.GetString(titleKey), message, _isOwner, dialog.Token);
        // This change to Close is the signal that closes the viewers' dialogs.
        Progress = MaintenanceDialogProgress.Close;
        CloseDialog();
        if (_isOwner)
            _endGame();
    }

    public void Dispose()
    {
        _subscriptions.Dispose();
        watch.Dispose();
        view.Dispose();
    }

    /// <summary>
    /// Also runs when no dialog is open, for example from Restart. The field is passed by reference
    /// because OpenMaintenanceDialog lets a new dialog in only once it is null again.
    /// </summary>
    private void CloseDialog()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _dialog);
        hideViewReasonManager.Remove(HideViewReason.OpenMaintenanceDialog);
    }

    /// <summary>
    /// Resetting the key between two maintenances lets the same message open a viewer's dialog
    /// again: DistinctUntilChanged there would swallow a key equal to the last one it saw.
    /// </summary>
    private void ResetMaintenance()
    {
        Progress = MaintenanceDialogProgress.CheckNow;
        if (_isOwner)
            _messageKey.SetValue("");
    }

    /// <summary>
    /// The order matters. The old dialog goes first, since InformMaintenances writes NotMaintenance
    /// only while _dialog is null. Going back to CheckNow closes the viewers' dialogs and makes
    /// them wait for the new answer.
    /// </summary>
    private void Restart(Action restartSession)
    {
        CloseDialog();
        ResetMaintenance();
        restartSession();
        InformMaintenances().Forget();
    }
}
