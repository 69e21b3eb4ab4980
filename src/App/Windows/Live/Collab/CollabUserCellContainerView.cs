/*
 * Keeps one cell for each guest, keyed by PumloId, and shows the list, the notice for no guests,
 * or nothing. On an update the caller sets the state, drops the cells of those who left and
 * creates the missing ones. Icons may come later, by id.
 */
namespace Tesmira.Features;

/// <summary>The block of a menu that lists the guests, in the order in which they were first seen.</summary>
public sealed class CollabUserCellContainerView : Component
{
    private readonly Dictionary<string, CollabUserCellComponent> _cells = [];

    [Authored]
    private readonly SceneObject _collabUsersRoot;

    [Authored]
    private readonly SceneObject _emptyCollabUser;

    [Inject]
    private readonly CollabUserCellComponent.Factory _factory;

    public enum State
    {
        CollabOff,
        Empty,
        Exist,
    }

    public void SetCollabUserContainerState(State state)
    {
        Owner.Active = state != State.CollabOff;
        _collabUsersRoot.Active = state == State.Exist;
        _emptyCollabUser.Active = state == State.Empty;
    }

    public void RemoveUnnecessaryCollabUserCells(IReadOnlyList<CollabUser> collabUsers)
    {
        // Relies on Dictionary allowing Remove while a loop runs over it; adding here would make
        // the loop throw.
        foreach (var (pumloId, cell) in _cells)
            if (!collabUsers.Any(guest => guest.PumloId == pumloId))
            {
                _cells.Remove(pumloId);
                cell.Owner.Destroy();
            }
    }

    /// <summary>Does nothing if the guest already has a cell.</summary>
    public void CreateCollabUserCellIfNeeded(CollabUser collabUser, Action onKickAction)
    {
        // A cell that stays keeps its first nickname and kick action, so a repeated update doesn't
        // subscribe the button twice.
        if (_cells.ContainsKey(collabUser.PumloId))
            return;
        var cell = _factory.Create();
        _cells[collabUser.PumloId] = cell;
        cell.SetCollabUserData(collabUser.Nickname);
        cell.SetUIListener(onKickAction);
        cell.Owner.SetParent(_collabUsersRoot, Keep.Local);
    }

    public void SetCollabUserIcon(string pumloId, Texture icon)
    {
        // An icon can arrive after its guest's cell is gone, and is then ignored.
        if (_cells.TryGetValue(pumloId, out var cell))
            cell.SetImage(icon);
    }
}
