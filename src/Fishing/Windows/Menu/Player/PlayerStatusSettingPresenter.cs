/*
 * Initialization fetches the user's own status, and the result decides between two modes. With a
 * status, a model holds the unsaved points, the view's events change it, and each accepted change
 * is drawn and, by the owner, shared. Without one, the buttons stay disabled and the screen
 * follows the host's shared data. Confirming and resetting go to the server, and a successful
 * reply replaces the model.
 */
namespace Tesmira.Fishing;

/// <summary>What the status screen shows; viewers get the owner's after each change.</summary>
public sealed record SynchronizedPlayerStatusData(
    int Str,
    int Dex,
    int Agi,
    int Luc,
    string? Attribute,
    string AttributeLangKey,
    int UndistributedPoint
);

/// <summary>Lets the user distribute the status points, and stores or resets them on the server.</summary>
public sealed class PlayerStatusSettingPresenter : ModalManagePresenterBase
{
    [Inject]
    private readonly PlayerStatusManager _statusManager;

    private SynchronizedValue<SynchronizedPlayerStatusData?> _sharedStatus = null!;
    /// <summary>
    /// Null until a status is loaded. The handlers that use it are subscribed only after that, so a
    /// follower never reaches it.
    /// </summary>
    private PlayerStatusSettingModel _model = null!;

    public override string DisplayName => GameLocalizer.GetString("common_label_paramater");

    private PlayerStatusSettingView View => (PlayerStatusSettingView)ModalManageViewBase;

    /// <summary>Loads the stored status for the harbour again. Closing doesn't wait for it.</summary>
    public override Task RunDestroyAsyncTasks()
    {
        _statusManager.RefreshAsync().Forget();
        return base.RunDestroyAsyncTasks();
    }

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        _sharedStatus = Synchronized.Retained<SynchronizedPlayerStatusData?>("PlayerStatus");
        if (await _statusManager.FetchSelfPlayerStatusAsync(Lifetime) is not { } status)
        {
            View.SetButtons(null);
            _sharedStatus.GetReactivePropertyOfHost().WhereNotNull().Subscribe(View.ShowStatus).AddTo(this);
            return;
        }
        Load(status);
        // The filters do the work: Increment and Decrement change the model and return whether
        // they did, so a refused step causes no redraw.
        View.OnTapUp.Where(type => _model.Increment(type))
            .Merge(View.OnTapDown.Where(type => _model.Decrement(type)))
            .Subscribe(_ => Refresh())
            .AddTo(this);
        View.OnTapConfirmModalOkButton.Subscribe(_ => Commit().Forget()).AddTo(this);
        View.OnTapResetModalOkButton.Subscribe(_ => Reset().Forget()).AddTo(this);
    }

    private void Load(PlayerStatusEntity status)
    {
        _model = new(status);
        Refresh();
    }

    private void Refresh()
    {
        var status = _model.GeneratePlayerStatusEntity();
        var data = new SynchronizedPlayerStatusData(
            status.StrPoint,
            status.DexPoint,
            status.AgiPoint,
            status.LucPoint,
            status.Attribute,
            _statusManager.GetAttributeInfo(status.Attribute)?.DescriptionLangKey ?? "",
            _model.UndistributedStatusPoint
        );
        View.ShowStatus(data);
        View.SetButtons(_model);
        // Guests who play distribute their own points here, which must not replace the owner's in
        // the shared value.
        if (PlayerManager.IsOwner)
            _sharedStatus.SetValue(data);
    }

    /// <summary>Disables the buttons until the server has responded.</summary>
    private async Task Commit()
    {
        View.SetButtons(null);
        var status = _model.GeneratePlayerStatusEntity();
        // On success the sent points become the new lower limit: if Str was stored as 3 and raised
        // to 5, it can't go below 5 any more. On a refusal the model keeps the unsaved changes,
        // and the refresh enables the buttons again.
        if (await _statusManager.UpdateSelfPlayerStatusAsync(status).WaitAsync(Lifetime))
            _model = new(status);
        Refresh();
    }

    private async Task Reset()
    {
        View.SetButtons(null);
        // A null reply keeps the current model, including unsaved changes.
        if (await _statusManager.ResetSelfPlayerStatusAsync().WaitAsync(Lifetime) is { } status)
            _model = new(status);
        Refresh();
    }
}
