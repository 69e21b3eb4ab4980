namespace Tesmira.Features;

/// <summary>In a live with more guests than the stage holds, everybody is an icon in a grid. Icons that are free wait for the next guest.</summary>
public sealed class AprilFool2021Presenter : Component
{
    private readonly Dictionary<string, AprilFool2021UserIconPresenter> _guests = [];
    private readonly Queue<AprilFool2021UserIconPresenter> _free = [];

    [Authored]
    private readonly AprilFool2021View _view;

    [Authored]
    private readonly AprilFool2021UserIconPresenter _icon;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly CollabConfig _collabConfig;

    [Inject]
    private readonly Container _container;

    private AprilFool2021UserIconPresenter? _owner;

    /// <summary>Waits for the live's owner, since a viewer's window opens before the live's first status comes.</summary>
    protected override void OnStart() => _liveService.MediaOwnerPumloId.WhereNotNull().Take(1).Subscribe(_ => Begin()).AddTo(this);

    private void Begin()
    {
        Owner.Active = _collabConfig.IsAprilFoolCollabNum(_liveService.CollabSettingNum.Value);
        if (!Owner.Active)
            return;
        _liveService.MediaOwnerPumloId.Subscribe(ShowOwner).AddTo(this);
        _liveService.CollabUsersChanged.Prepend(_liveService.CollabUsers).Subscribe(UpdateUserIconViews).AddTo(this);
    }

    private void ShowOwner(string? pumloId)
    {
        if (_owner != null)
            Release(_owner);
        _owner = string.IsNullOrEmpty(pumloId) ? null : Take(pumloId);
    }

    private void UpdateUserIconViews(IReadOnlyList<CollabUser> guests)
    {
        foreach (var (pumloId, icon) in _guests)
            if (!_liveService.IsIncludeInCollabUsers(pumloId))
            {
                _guests.Remove(pumloId);
                Release(icon);
            }
        foreach (var guest in guests.Where(guest => !_guests.ContainsKey(guest.PumloId)))
            _guests[guest.PumloId] = Take(guest.PumloId);
    }

    private AprilFool2021UserIconPresenter Take(string pumloId)
    {
        if (!_free.TryDequeue(out var icon))
        {
            icon = _icon.Copy(_view.IconViewParent);
            _container.Inject(icon);
        }
        icon.SetUser(pumloId);
        _view.AddIconView(icon.View);
        return icon;
    }

    private void Release(AprilFool2021UserIconPresenter icon)
    {
        _view.RemoveIconView(icon.View);
        icon.Clear();
        _free.Enqueue(icon);
    }
}
