/*
 * Keeps a list of user ids for each member and tells of changes by a signal without content, after
 * which listeners read the list they need again. The dictionary reports nothing itself, so the
 * methods that change it raise the signal, and do so last: listeners read while it is being
 * raised.
 */
namespace Tesmira.Worlds.TolvaneSample2;

/// <summary>The users whose avatars follow each member, in the order of the line.</summary>
public sealed class FollowerStorage : IWorldPersistentMessage
{
    private readonly Dictionary<int, List<string>> _lines = [];
    private readonly Subject<Unit> _onUpdated = new();

    public Observable<Unit> OnUpdated => _onUpdated;

    public IReadOnlyList<string> GetFollowerList(int memberId) => _lines.GetValueOrDefault(memberId) ?? [];

    public void AddFollower(int memberId, string pumloId)
    {
        _lines[memberId] = [.. GetFollowerList(memberId), pumloId];
        _onUpdated.OnNext(default);
    }

    public void RemoveLastFollower(int memberId)
    {
        if (_lines.GetValueOrDefault(memberId) is not { Count: > 0 } line)
            return;
        // An emptied line keeps its key; RemoveAllFollower is what drops it.
        line.RemoveAt(line.Count - 1);
        _onUpdated.OnNext(default);
    }

    public void RemoveAllFollower(int memberId)
    {
        if (_lines.Remove(memberId))
            _onUpdated.OnNext(default);
    }

    public byte[] ToBytes() => WorldWire.ToJson(new Stored([.. _lines.Select(static line => new FollowerList(line.Key, line.Value))]));

    public void Replace(byte[] bytes)
    {
        var stored = WorldWire.FromJson<Stored>(bytes);
        _lines.Clear();
        foreach (var (memberId, followers) in stored.X)
            _lines[memberId] = followers;
        // Raised once, when all lines are in, so that no listener reads a half-filled dictionary.
        _onUpdated.OnNext(default);
    }

    private sealed record Stored(FollowerList[] X);

    private sealed record FollowerList(int M, List<string> F);
}
