/*
 * Turns the requests of the current screen into operations that close, open, suspend or resume
 * screens. A request reaches Regist, which keeps it in _pending, and ProcessRun runs operations
 * until that slot is empty, with IsBusy set and input off. An operation typically closes the
 * current screen, opens another with OpenViewAsync and ends in FinishAsync, which subscribes to
 * the new screen's subjects, sets the header and shows the parts. _currentModal and _history
 * belong to the top level; those of the levels below wait in _suspended. A teardown cuts the waits
 * of a running operation short.
 */
namespace Tesmira.Fishing;

/// <summary>
/// The one stack of modal screens. It carries out their requests one at a time and takes no input meanwhile; of those that come
/// during an operation, the last one runs. Each level has a history of its own, and lower levels wait under a black screen.
/// </summary>
public sealed partial class ModalsManagePresenter : SynchronizedViewBase
{
    private const float QuickTapsSeconds = 1;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly SoundManager _soundManager;

    private readonly Stack<Level> _suspended = [];
    private readonly SerialDisposable _requests = new();
    private List<OpenViewHistory> _history = [];
    private ModalManagePresenterBase? _currentModal;
    private ModalHeader _modalHeader = null!;
    private BlackScreen? _blackScreen;
    private Func<Task>? _pending;
    private double _busySince;

    /// <summary>True while the stack opens, and during an operation.</summary>
    public bool IsBusy { get; private set; } = true;
    public bool IsSuspend => _suspended.Count > 0;

    /// <summary>Whether the user may close the stack: also while a screen opens, but not with the second of two quick taps.</summary>
    private bool CanClose => !IsBusy || App.Time.Real - _busySince >= QuickTapsSeconds;
    private ModalManagePresenterBase Current => _currentModal!;
    private string? CurrentName => _currentModal != null ? _currentModal.ViewName : null;

    public void RegistProcessPush(ModalOpenRequest request)
    {
        if (request.ViewName != CurrentName)
            Regist(() => PushViewAsync(request));
    }

    public void RegistProcessPop(object? bindData = null) => Regist(() => PopViewAsync(bindData));

    public void RegistProcessSuspend(ModalOpenRequest request) => Regist(() => SuspendViewAsync(request));

    public void RegistProcessResume(object? bindData = null) => Regist(() => ResumeViewAsync(bindData));

    public void RegistProcessResumeAndPush(ModalOpenRequest request)
    {
        // Compared with the screen that will be on top after the resume: the one below, or the
        // current one if nothing is suspended.
        if (request.ViewName != (IsSuspend ? _suspended.Peek().Screen.ViewName : CurrentName))
            Regist(() => ResumeAndPushViewAsync(request));
    }

    public void RegistProcessOverridePush(ModalOpenRequest request) => Regist(() => OverridePushViewAsync(request));

    private void Regist(Func<Task> operation)
    {
        // Overwrites a waiting request: if B and then C come while A runs, only C follows. When
        // idle, an empty first operation lets ProcessRun pick this one up.
        _pending = operation;
        if (!IsBusy && !IsDestroyNow)
            ProcessRun(static () => Task.CompletedTask).Forget();
    }

    /// <summary>A failure leaves the screens in no known state, so it closes the stack, which gives the input back to the game.</summary>
    private async Task ProcessRun(Func<Task> first)
    {
        IsBusy = true;
        _busySince = App.Time.Real;
        SetInput(false);
        try
        {
            var operation = first;
            while (operation is not null && !IsDestroyNow)
            {
                await operation();
                operation = _pending;
                // Cleared before the operation runs, so a request made during it is kept for the
                // next round.
                _pending = null;
            }
            SetInput(!IsDestroyNow);
        }
        catch
        {
            // A cancelled wait ends up here too; the teardown is then already running and isn't
            // started again.
            DestroyAllAsync().Forget();
            throw;
        }
        finally
        {
            IsBusy = false;
        }
    }

    private Task PushViewAsync(ModalOpenRequest request)
    {
        // Has to come before the replacement, which changes the current name and the header's
        // button that the entry records.
        OrganizeHistory();
        return ReplaceAsync(request, ModalOpenType.OpenNextView, request.IsShared);
    }

    /// <summary>
    /// An empty history leads down a level, or closes the stack from the lowest.
    /// </summary>
    private Task PopViewAsync(object? bindData) =>
        _history.Count == 0 ? ResumeViewAsync(bindData) : ReplaceAsync(PopHistory(bindData), ModalOpenType.OpenPrevView);

    private async Task SuspendViewAsync(ModalOpenRequest request)
    {
        if (_viewManager.GetView(request.ViewName) == Current)
            return;
        if (_blackScreen == null)
        {
            _blackScreen = (BlackScreen)await OpenPartAsync(nameof(BlackScreen), null, isShared: true);
            _blackScreen.OnPressOutOfView.Subscribe(_ => RegistProcessResume()).AddTo(_blackScreen);
            _blackScreen.Show().Forget();
            // ProcessRun turned input off before the black screen existed, so it is done again for
            // it.
            SetInput(false);
        }
        // The screen records itself in its own history here, and ResumeViewAsync takes that entry
        // out again.
        OrganizeHistory();
        _suspended.Push(new Level(Current, _history, _modalHeader.ButtonType));
        _history = [];
        _requests.Disposable = null;
        await WaitUnlessClosing(Current.Suspend());
        await OpenViewAsync(request, ModalOpenType.OpenNextView);
        await FinishAsync(request);
    }

    private async Task ResumeViewAsync(object? bindData)
    {
        if (!IsSuspend)
        {
            // This cancels _master before it returns, so ProcessRun stops after this operation and
            // leaves input off.
            DestroyAllAsync().Forget();
            return;
        }
        var level = await LeaveLevelAsync();
        // The last entry is that of the resumed screen itself. The history can be empty, because
        // OrganizeHistory adds none for the screen of the first entry.
        if (_history.Count > 0)
            PopHistory(bindData);
        await FinishAsync(new ModalOpenRequest(Current.ViewName, ButtonType: level.ButtonType));
        await WaitUnlessClosing(Current.Resume(bindData));
    }

    /// <summary>With nothing suspended it is a push.</summary>
    private async Task ResumeAndPushViewAsync(ModalOpenRequest request)
    {
        // OrganizeHistory ran for the lower screen when it was suspended. Run again on a history
        // of [A] with A on top, it would empty it, and the way back to A would be lost.
        if (IsSuspend)
            await LeaveLevelAsync();
        else
            OrganizeHistory();
        await ReplaceAsync(request, ModalOpenType.OpenNextView);
    }

    private async Task OverridePushViewAsync(ModalOpenRequest request)
    {
        _history.Clear();
        // With bind data, even the current screen is opened again.
        if (request.ViewName == CurrentName && request.BindData is null)
            return;
        if (_suspended.Any(level => level.Screen.ViewName == request.ViewName))
        {
            while (request.ViewName != CurrentName)
                await LeaveLevelAsync();
            _history.Clear();
            await FinishAsync(request);
        }
        else
            await ReplaceAsync(request, ModalOpenType.OpenNextView);
    }

    private async Task ReplaceAsync(ModalOpenRequest request, ModalOpenType openType, bool isShared = false)
    {
        await CloseCurrentAsync();
        await OpenViewAsync(request, openType, isShared);
        await FinishAsync(request);
    }

    private async Task<Level> LeaveLevelAsync()
    {
        // Comes before the pop, because CloseCurrentAsync leaves the header and the black screen
        // in view only while IsSuspend is true.
        await CloseCurrentAsync();
        var level = _suspended.Pop();
        _currentModal = level.Screen;
        _history = level.History;
        return level;
    }

    private async Task CloseCurrentAsync()
    {
        _requests.Disposable = null;
        await WaitUnlessClosing(IsSuspend ? Current.Hide() : Task.WhenAll(Current.Hide(), _modalHeader.Hide(), HideBlackScreen()));
        await WaitUnlessClosing(Current.DestroyView());
    }

    private async Task OpenViewAsync(ModalOpenRequest request, ModalOpenType openType, bool isShared = false)
    {
        _currentModal = (ModalManagePresenterBase)await OpenPartAsync(request.ViewName, new ModalBindData(openType, request.BindData), isShared);
        SetInput(false);
    }

    private async Task FinishAsync(ModalOpenRequest request)
    {
        // Subscribed before the show, so that a request made meanwhile waits in _pending.
        SetupSubscribe();
        // The screen gave up while it opened, when the stack didn't listen to its subjects yet.
        // The resume takes the place of any waiting request.
        if (Current.IsSuicide)
        {
            _pending = () => ResumeViewAsync(Unit.Default);
            return;
        }
        // An upper level covers the header, so only the lowest one changes it.
        if (!IsSuspend)
        {
            await WaitUnlessClosing(_modalHeader.SetTitleAndButton(Current.DisplayName, request.ButtonType));
            await WaitUnlessClosing(CloseBlackScreenAsync());
        }
        UpdateSortingOrder();
        if (request.OpenSoundKey != "")
            _soundManager.PlaySE(request.OpenSoundKey);
        await App.Frame.Next(_master.Token);
        await WaitUnlessClosing(Task.WhenAll(_modalBg.Show(), Current.Show(), _modalHeader.Show()));
    }

    private Task HideBlackScreen() => _blackScreen != null ? _blackScreen.Hide() : Task.CompletedTask;

    private async Task CloseBlackScreenAsync()
    {
        if (_blackScreen == null)
            return;
        await HideBlackScreen();
        _viewManager.CloseView<BlackScreen>();
        _blackScreen = null;
    }

    /// <summary>Adds the current screen to the history, in place of its earlier entry and all after that; if that was the first, adds none.</summary>
    private void OrganizeHistory()
    {
        // With [A, B, C] and B current it leaves [A, B]; with A current it leaves nothing.
        var known = _history.FindIndex(entry => entry.ViewName == Current.ViewName);
        if (known >= 0)
            _history.RemoveRange(known, _history.Count - known);
        if (known != 0)
            _history.Add(new OpenViewHistory(Current.ViewName, _modalHeader.ButtonType));
    }

    private ModalOpenRequest PopHistory(object? bindData)
    {
        var entry = _history[^1];
        _history.RemoveAt(_history.Count - 1);
        return new ModalOpenRequest(entry.ViewName, bindData, ButtonType: entry.ButtonType);
    }

    private void UpdateSortingOrder()
    {
        // One screen gives header 1, screen 0, stack -1. With one level suspended it is screen 1,
        // black screen 0, header -1, suspended screen -2, stack -3. A Stack enumerates from its
        // top, so the nearest level comes first.
        Canvas[] frontToBack = IsSuspend
            ? [Current.Canvas, _blackScreen!.Canvas, _modalHeader.Canvas, .. _suspended.Select(static level => level.Screen.Canvas)]
            : [_modalHeader.Canvas, Current.Canvas];
        // On a viewer's device, the screens that the owner opens from this one aren't on the stack: they have the order 0, and the newest is in front.
        foreach (var (index, canvas) in frontToBack.Append(Owner.Require<Canvas>()).Index())
            canvas.Order = 1 - index;
    }

    /// <summary>
    /// Parts that aren't open yet are skipped, so the call is repeated after one opens. Suspended
    /// screens aren't reached and keep the false from the start of the operation that suspended
    /// them.
    /// </summary>
    private void SetInput(bool isOn)
    {
        foreach (var part in (Component?[])[_modalHeader, _blackScreen])
            if (part != null)
                part.Owner.Require<CanvasGroup>().TakesTouches = isOn;
        if (_currentModal != null)
            _currentModal.CanvasGroup.TakesTouches = isOn;
    }

    private void SetupSubscribe()
    {
        // A close request skips the queue and acts even during an operation, and a button change
        // goes straight to the header without the delay.
        _requests.Disposable = Disposable.Combine(
            On(Current.SubjectOnPush, RegistProcessPush),
            On(Current.SubjectOnPop, RegistProcessPop),
            On(Current.SubjectOnSuspend, RegistProcessSuspend),
            On(Current.SubjectOnResume, RegistProcessResume),
            On(Current.SubjectOnResumeAndPush, RegistProcessResumeAndPush),
            On(Current.SubjectOnOverridePush, RegistProcessOverridePush),
            On(Current.SubjectOnClose, _ => DestroyAllAsync().Forget()),
            Current.SubjectChangeHeadersButton.Subscribe(type => _modalHeader.SetButton(type).Forget())
        );

        // Each subject has its own delay: two pushes within a second count as one, but a push and
        // a pop both come through.
        static IDisposable On<T>(Observable<T> requests, Action<T> regist) =>
            requests.ThrottleFirst(ModalManagePresenterBase.DelayForRepeatedHits).Subscribe(regist);
    }

    private readonly record struct OpenViewHistory(string ViewName, ModalHeadersButtonType ButtonType);

    /// <summary>
    /// ButtonType is the header's at the time of suspension, given back by ResumeViewAsync.
    /// </summary>
    private sealed record Level(ModalManagePresenterBase Screen, List<OpenViewHistory> History, ModalHeadersButtonType ButtonType);
}
