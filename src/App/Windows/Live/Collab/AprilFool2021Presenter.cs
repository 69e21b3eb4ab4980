/*
 * Fills the grid with one icon for the live's owner and one for each guest, while the live has a
 * crowd. Show starts and stops following the live; ShowOwner and UpdateUserIconViews then react to
 * its changes. Both get icons through Take and give them back through Release, which share the
 * queue of free icons. The owner's icon is held apart from the guests' dictionary, so the guest
 * update leaves it alone.
 */
namespace Tesmira.Features;

/// <summary>In a live with more guests than the stage holds, everybody is an icon in a grid. The icons of guests who have left are reused.</summary>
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

    private readonly SerialDisposable _following = new();
    private AprilFool2021UserIconPresenter? _owner;

    /// <summary>Whether the grid is shown: not over a game, the room or a world, nor once the owner has lowered the guest limit.</summary>
    private bool HasCrowd =>
        _liveService.PlayingLiveGameId == 0 && _collabConfig.IsAprilFoolCollabNum(_liveService.OnAirMedia?.Collab.GuestsLimit ?? 0);

    protected override void OnStart()
    {
        _following.AddTo(this);
        App.Frame.Watch(() => HasCrowd).Subscribe(Show).AddTo(this);
    }

    private void Show(bool hasCrowd)
    {
        Owner.Active = hasCrowd;
        // Assigning disposes the former subscriptions, and null just ends them. Prepend delivers
        // the present guests at once, without waiting for the next change.
        _following.Disposable = hasCrowd
            ? Disposable.Combine(
                _liveService.MediaOwnerPumloId.Subscribe(ShowOwner),
                _liveService.CollabUsersChanged.Prepend(_liveService.CollabUsers).Subscribe(UpdateUserIconViews)
            )
            : null;
    }

    private void ShowOwner(string? pumloId)
    {
        // Released before Take, so the new owner can get the same icon when no other is free.
        if (_owner != null)
            Release(_owner);
        _owner = string.IsNullOrEmpty(pumloId) ? null : Take(pumloId);
    }

    private void UpdateUserIconViews(IReadOnlyList<CollabUser> guests)
    {
        foreach (var (pumloId, icon) in _guests)
            if (!_liveService.IsIncludeInCollabUsers(pumloId))
            {
                // Current .NET allows Remove while a dictionary is enumerated, but not adding.
                _guests.Remove(pumloId);
                Release(icon);
            }
        // Where runs lazily, between the additions, so an id that is listed twice gets one icon.
        // Leavers went first: if B leaves as D joins, D can take B's icon.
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
