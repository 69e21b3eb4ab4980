/*
 * Keeps waiting performances sorted by priority and answers which are due in a given mode. The
 * queries neither run nor remove anything, so the caller runs `DirectionBody` and calls
 * `RemoveDirecting` itself.
 */
namespace Tesmira.Fishing;

public enum DirectingStackMode
{
    /// <summary>
    /// Matches whichever mode is asked for.
    /// </summary>
    Always,
    Normal,
    Special,
}

/// <summary>A performance that waits for its turn; a lower priority plays first.</summary>
public sealed record DirectingData(string HashId, DirectingStackMode StackMode, int Priority, Action DirectionBody);

/// <summary>Performances that wait, in their order.</summary>
public sealed class DirectingPresenter
{
    private readonly List<DirectingData> _sorted = [];

    /// <summary>
    /// Goes behind entries of equal priority, so these keep their order of arrival: adding 2 to 1,
    /// 2, 5 gives index 2. An empty list gives -1 + 1 = 0.
    /// </summary>
    public void AddDirecting(DirectingData directingData) =>
        _sorted.Insert(_sorted.FindLastIndex(other => other.Priority <= directingData.Priority) + 1, directingData);

    public void RemoveDirecting(DirectingData directingData)
    {
        // Matches by `HashId` alone, so a separately built record with another delegate still
        // finds its entry.
        if (_sorted.Find(other => other.HashId == directingData.HashId) is { } known)
            _sorted.Remove(known);
    }

    public DirectingData? PrimaryDirectingData(DirectingStackMode mode) => AllLocationDirectingData(mode).FirstOrDefault();

    public List<DirectingData> AllLocationDirectingData(DirectingStackMode mode) =>
        _sorted.FindAll(data => data.StackMode == DirectingStackMode.Always || data.StackMode == mode);
}

/// <summary>The motions of one player.</summary>
public sealed record PlayerEmoteEntity(string PumloId, int AvatarAnimationType, string AppearanceEmote, string StandByEmote)
{
    /// <summary>
    /// Takes part in the record's equality and hash code, as does `CurrentEmote`, so changing
    /// either changes both.
    /// </summary>
    public bool IsBlockEmote { get; set; }
    public string CurrentEmote { get; set; } = "";
}
