namespace Tesmira.Fishing;

/// <summary>The game's one dialog. It shows the waiting requests one at a time, by priority, and the spinner for a lost host.</summary>
public sealed class CommonDialog : SynchronizedViewBase
{
    /// <summary>By <see cref="DialogSize"/>, on canvases that are 375 wide.</summary>
    private static readonly Vector2[] DialogSizeDelta = [new(300, 200), new(343, 260), new(343, 400)];

    /// <summary>A host who ends the game is missed before the others learn of its end, and won't come back to it.</summary>
    private static readonly TimeSpan HostErrorDelay = TimeSpan.FromSeconds(4);

    private const float MessageMargin = 24;

    private const float TitleRow = 60;
    private const float ButtonRow = 48;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Authored]
    private readonly SceneObject _dialogBody;

    /// <summary>The waves on which the buttons float.</summary>
    [Authored]
    private readonly SceneObject _sea;

    [Authored]
    private readonly TextGraphic _dialogTitle;

    [Authored]
    private readonly TextGraphic _dialogMessage;

    [Authored]
    private readonly GameButton _dialogOk;

    [Authored]
    private readonly GameButton _dialogCancel;

    [Authored]
    private readonly GameButton _dialogClose;

    [Authored]
    private readonly GameButton _outSide;

    [Authored]
    private readonly HostErrorWindow _hostErrorWindow;

    /// <summary>In the order of arrival.</summary>
    private readonly List<Request> _queue = [];
    private readonly ReactiveProperty<bool> _isShowingDialog = new();
    private SynchronizedValue<DialogBodyData?>? _publishedBody;
    private Request? _current;
    private Tween? _scaling;
    private Task? _hiding;

    public static CommonDialog Instance => App.Scene.Get<CommonDialog>(inactiveToo: true)!;

    public ReadOnlyReactiveProperty<bool> IsShowingDialog => _isShowingDialog;

    /// <summary>Of the dialog on screen; empty without one.</summary>
    public string DialogIdentifier => _current?.Identifier ?? "";
    public Action? CloseCallback { get; private set; }

    private bool CanAnswer => _current is { IsInteractable: true } && _hiding is null;

    /// <summary>A notice may be closed also by those who have no say in it.</summary>
    private bool CanClose => _current is { } request && (request.Data.IsOutSideCloseEnabled || (request.IsInteractable && _playerManager.IsPlayer));

    public Task ShowDialog(DialogData dialogData, CancellationToken ct, string identifier = "") => ShowDialog(dialogData, true, ct, identifier);

    /// <summary>Completes when this dialog and all others in the queue have closed. Cancelling removes this one.</summary>
    public async Task ShowDialog(DialogData dialogData, bool isInteractable, CancellationToken ct, string identifier = "")
    {
        ct.ThrowIfCancellationRequested();
        _publishedBody ??= Synchronized.Transient<DialogBodyData?>("dialog_body_synchronized");
        _publishedBody.SetValue(dialogData.DialogBodyData);
        var request = new Request(dialogData, isInteractable, identifier);
        _queue.Add(request);
        if (dialogData.IsForceShow && dialogData.Priority >= _current?.Data.Priority)
            SetForceHideDialog();
        ShowNewDialog();
        using var withdrawal = ct.Register(() => Withdraw(request));
        await App.Frame.Until(() => ct.IsCancellationRequested || (_current is null && _queue.Count == 0), Lifetime);
        ct.ThrowIfCancellationRequested();
    }

    public Task ShowErrorDialog(string errorText, Action? okAction, CancellationToken ct) =>
        ShowDialog(DialogData.CreateErrorDialogData(errorText, okAction), ct);

    /// <summary>Asks whether to retry a failed request. Only its second button gives up, which ends the game for everybody.</summary>
    public async Task<bool> AskToRetry(CancellationToken ct)
    {
        var retries = true;
        var title = GameLocalizer.GetString("error_message_title_api");
        var body = StorageProblemOr("error_message_body_api");
        var dialog = new DialogData(title, body, buttonPattern: DialogButtonPattern.TwoButton, callbacks: [null, GiveUp])
        {
            OkLabel = "common_label_retry",
            CancelLabel = "common_label_quit_game",
        };
        await ShowDialog(dialog, ct);
        return retries;

        void GiveUp() => retries = false;
    }

    /// <summary>The problem with this machine's disk, on which the servers keep their data, or else the given text.</summary>
    public static string StorageProblemOr(string bodyKey) =>
        StorageCheck.ErrorMessageFor(AppHost.Current.DataFolder) ?? GameLocalizer.GetString(bodyKey);

    /// <summary>Closes the dialog on screen without a sound or a callback.</summary>
    public Task Hide() => _current is null ? Task.CompletedTask : _hiding ??= HideAsync();

    public void ShowHostError() => SetHostError(isMissing: true);

    public void HideHostError() => SetHostError(isMissing: false);

    public void SetCloseCallback(Action? action) => CloseCallback = action;

    public void ClearCloseCallback() => CloseCallback = null;

    protected override void OnCreate()
    {
        _playerManager
            .IsShowingHostError.Select(static isMissing =>
                isMissing ? Observable.Timer(HostErrorDelay).Select(static _ => true) : Observable.Return(false)
            )
            .Switch()
            .Subscribe(SetHostError)
            .AddTo(this);
        bool IsIdle() => _hiding is null && _scaling is not { IsPlaying: true };
        _dialogOk.Taps(when: () => CanAnswer).Subscribe(_ => Answer(0)).AddTo(this);
        _dialogCancel.Taps(when: () => CanAnswer).Subscribe(_ => Answer(1)).AddTo(this);
        _dialogClose
            .Taps(when: () => IsIdle() && CanClose)
            .Merge(_outSide.Taps(when: () => IsIdle() && _current is { Data.IsOutSideCloseEnabled: true }))
            .Subscribe(_ => Close(CloseCallback, VodoSoundNames.SeButtonClose01))
            .AddTo(this);
        // The return key only answers dialogs with one button: of two answers, one may cost something, so it takes a tap.
        BackKeyHelper
            .ReturnsIn(_dialogBody)
            .Where(_ => IsIdle() && CanAnswer && _current!.Data.DialogBodyData.DialogButtonPattern == DialogButtonPattern.OneButton)
            .Subscribe(_ => Answer(0))
            .AddTo(this);
    }

    private void Answer(int button) => Close(_current!.Data.Callbacks.ElementAtOrDefault(button), VodoSoundNames.SeButtonSelect01);

    /// <summary>Hides the dialog before the callback: a dialog that the callback forces would otherwise bring this one back.</summary>
    private void Close(Action? callback, string sound)
    {
        _soundManager.PlaySE(sound);
        Hide().Forget();
        callback?.Invoke();
    }

    private void SetHostError(bool isMissing)
    {
        if (isMissing)
            SetForceHideDialog();
        _hostErrorWindow.Owner.Active = isMissing;
        _outSide.Owner.Active = isMissing || _current is not null;
    }

    private void SetForceHideDialog()
    {
        if (_current is null || _hiding is not null)
            return;
        _queue.Add(_current);
        Close(null, VodoSoundNames.SeButtonClose01);
    }

    private void Withdraw(Request request)
    {
        _queue.Remove(request);
        if (_current == request && Alive)
            Hide().Forget();
    }

    private void ShowNewDialog()
    {
        if (_current is not null)
            return;
        _current = _queue.MaxBy(static request => request.Data.Priority);
        _dialogBody.Active = _current is not null;
        _outSide.Owner.Active = _current is not null || _hostErrorWindow.Owner.Active;
        if (_current is null)
            return;
        _queue.Remove(_current);
        LayOut(_current.Data);
        CloseCallback = _current.Data.CloseCallback;
        _soundManager.PlaySE(VodoSoundNames.SeButtonOpen01);
        _dialogBody.LocalScale = Vector3.UnitZ;
        _scaling = _dialogBody.ScaleTo(Vector3.One, 0.2f);
        _isShowingDialog.Value = true;
    }

    private void LayOut(DialogData data)
    {
        var body = data.DialogBodyData;
        var size = DialogSizeDelta[(int)body.DialogSize];
        var hasButtons = body.DialogButtonPattern != DialogButtonPattern.NoButton;
        // Without buttons it ends below its text.
        if (!hasButtons)
            size.Y = TitleRow + _dialogMessage.LayoutOf(body.BodyText, size.X - 2 * MessageMargin).Size.Y + 2 * MessageMargin;
        _dialogBody.Rect.SizeDelta = size;
        _dialogMessage.Owner.Rect.OffsetMin = new(MessageMargin, MessageMargin + (hasButtons ? ButtonRow : 0));
        _sea.Active = hasButtons;
        _dialogTitle.Text = body.TitleText;
        _dialogMessage.Text = body.BodyText;
        App.Log.Info($"Dialog '{body.TitleText}': {body.BodyText}");
        _dialogOk.Owner.Active = body.DialogButtonPattern >= DialogButtonPattern.OneButton;
        _dialogCancel.Owner.Active = body.DialogButtonPattern == DialogButtonPattern.TwoButton;
        _dialogClose.Owner.Active = CanClose;
        _dialogOk.Label.Localize(data.OkLabel);
        _dialogCancel.Label.Localize(data.CancelLabel);
    }

    private async Task HideAsync()
    {
        CloseCallback = null;
        _scaling?.Kill();
        _scaling = _dialogBody.ScaleTo(Vector3.UnitZ, 0.13f);
        await _scaling.Finished(Lifetime);
        _current = null;
        _hiding = null;
        _isShowingDialog.Value = false;
        ShowNewDialog();
    }

    private sealed class Request(DialogData data, bool isInteractable, string identifier)
    {
        public DialogData Data => data;
        public bool IsInteractable => isInteractable;
        public string Identifier => identifier;
    }
}

/// <summary>Spins while the host is missing from the game.</summary>
public sealed class HostErrorWindow : Component
{
    private const float RotateSpeed = 90;

    [Authored]
    private readonly SceneObject _arrow;

    protected override void OnUpdate() => _arrow.LocalAngles = new Vector3(0, 0, (_arrow.LocalAngles.Z + RotateSpeed * App.Time.Delta) % 360);
}
