namespace Tesmira.Features;

/// <summary>The window of a talk: a cell for each member, and the socket that carries their motion.</summary>
public sealed class VosselPresenter : AbstractPresenter
{
    /// <summary>If the user's own avatar takes longer than this to load, the talk starts without it.</summary>
    private static readonly TimeSpan OwnLookTimeout = TimeSpan.FromSeconds(10);

    /// <summary>Width by height of the narrowest cell that still shows a whole face.</summary>
    private const float FaceAspect = 0.38f;

    private readonly Subject<Unit> _sizeRequests = new();

    [Authored]
    private readonly VosselView _view;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly VosselService _vosselService;

    [Inject]
    private readonly VosselAvatarService _avatarService;

    [Inject]
    private readonly CollabSyncService _collabSyncService;

    [Inject]
    private readonly UIManager _uiManager;

    [Inject]
    private readonly AppLifecycleService _appLifecycleService;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    private IReadOnlyList<VosselAvatar> _shown = [];
    private bool _isDownloadViewShown = true;
    private IDisposable? _work;

    /// <summary>The cells as fractions of the window: two per row, but the first of an odd count, and each of only two, has its own row.</summary>
    public static Rect[] CalcViewNormalizedRects(int count)
    {
        if (count == 2)
            return [new(0, 0.5f, 1, 0.5f), new(0, 0, 1, 0.5f)];
        // Cells are counted in half rows. With an odd number the first cell is number 1, and takes the whole first row.
        var height = 1f / ((count + 1) / 2);
        var odd = count % 2;
        return [.. Enumerable.Range(odd, count).Select(Cell)];

        Rect Cell(int half) =>
            half == 1 && odd == 1 ? new(0, 1 - height, 1, height) : new(half % 2 * 0.5f, 1 - height * (1 + half / 2), 0.5f, height);
    }

    /// <summary>The cells of a window that is wider than high: all equally large, and in as few rows as leave room for each face.</summary>
    public static Rect[] CalcWideViewNormalizedRects(int count, float aspect)
    {
        var rows = 1;
        while (aspect * rows < FaceAspect * ColumnsIn(rows))
            rows++;
        var columns = ColumnsIn(rows);
        return [.. Enumerable.Range(0, count).Select(Cell)];

        int ColumnsIn(int rows) => (count + rows - 1) / rows;

        Rect Cell(int index)
        {
            var (row, column) = Math.DivRem(index, columns);
            var isLastRow = row == rows - 1;
            var free = isLastRow ? rows * columns - count : 0;
            return new((column + free / 2f) / columns, 1 - (row + 1f) / rows, 1f / columns, 1f / rows);
        }
    }

    protected override void OnStart()
    {
        DelayConnectToVosselServer();
        _sizeRequests.Merge(_view.Owner.Rect.Changed).LastOfFrame().Subscribe(_ => UpdateChattersSize()).AddTo(this);
        _avatarService.Avatars.Subscribe(UpdateChatters).AddTo(this);
        _appLifecycleService.OnClosing.Subscribe(_ => Owner.Active = false).AddTo(this);
    }

    /// <summary>Keeps the talk running while the program's window is minimised.</summary>
    protected override void OnEnable() => _work = App.Lifecycle.WorkWhilePaused();

    protected override void OnDisable() => _work?.Dispose();

    /// <summary>Connects when the user's avatar has loaded: its height determines the camera position that is sent to the others.</summary>
    private void DelayConnectToVosselServer() =>
        _avatarService
            .Avatars.Where(static avatars => avatars.Count > 0)
            .Take(1)
            .SelectMany(avatars =>
                avatars.FirstOrDefault(avatar => avatar.PumloId == _appDataHolder.PumloId)?.Avatar.IsLoading ?? Observable.Return(false)
            )
            .Where(static isLoading => !isLoading)
            .AsUnitObservable()
            .Merge(Observable.Timer(OwnLookTimeout))
            .Take(1)
            .SelectMany(_ => _vosselService.Vossel.Select(static vossel => vossel.Wss.EndpointUrl ?? ""))
            .Prepend("")
            .DistinctUntilChanged()
            .Skip(1)
            .Subscribe(ConnectToVosselServer)
            .AddTo(this);

    private void ConnectToVosselServer(string url)
    {
        _collabSyncService.Stop();
        if (url != "")
            _collabSyncService.StartSync(url, guestMode: true, shouldRelayToSarnetServer: false);
    }

    private void UpdateChatters(IReadOnlyList<VosselAvatar> avatars)
    {
        foreach (var gone in _shown.Except(avatars))
        {
            // Nobody is left when the user's own talk ends.
            if (avatars.Count > 0 && _view.GetNickname(gone.PumloId) is not "" and var nickname)
                _deviceUtil.ShowToast(Localizer.GetFormattedString(Label.TalkMemberLeft, nickname), ToastStyle.pink);
            _view.RemoveChatter(gone.PumloId);
        }
        foreach (var avatar in avatars)
            _view.AddChatter(avatar);
        _shown = avatars;
        _sizeRequests.OnNext(Unit.Default);
    }

    private void UpdateChattersSize()
    {
        var window = _view.Owner.Rect.Area.Size;
        var screen = new Vector2(App.Screen.Width, App.Screen.Height);
        var cells = window.X > window.Y ? CalcWideViewNormalizedRects(_shown.Count, window.X / window.Y) : CalcViewNormalizedRects(_shown.Count);
        foreach (var (index, cell) in cells.Index())
        {
            var pixels = Vector2.Max(cell.Size * screen, Vector2.One);
            var rect = new Rect(cell.X * window.X, cell.Y * window.Y, cell.Width * window.X, cell.Height * window.Y);
            _view.UpdateChatter(_shown[index].PumloId, index, ((int)pixels.X, (int)pixels.Y), rect);
        }
        if (!_isDownloadViewShown || _shown.Count == 0)
            return;
        _isDownloadViewShown = false;
        DownloadProfileFloatingView.Find(_uiManager)?.Hide();
    }
}
