namespace Tesmira.MiniGames;

/// <summary>The names and icons of everybody whom a game shows: those on stage, players who have left, and viewers who have voted.</summary>
public sealed class Roster : IDisposable
{
    private readonly Dictionary<string, Person> _people = [];
    private readonly ReactiveProperty<IReadOnlyList<string>> _onStage = new([]);
    private readonly Subject<Unit> _changed = new();
    private readonly CancellationTokenSource _end = new();
    private readonly StreamerRepository _streamers;
    private readonly ErrorHandler _errorHandler;

    public Roster(MediaStreamer owner, LiveService liveService, StreamerRepository streamers, ErrorHandler errorHandler)
    {
        _streamers = streamers;
        _errorHandler = errorHandler;
        _people[owner.PumloId] = new(owner.PumloId, owner.Nickname, owner.IconUrl);
        liveService.CollabUsersChanged.Prepend(liveService.CollabUsers).Subscribe(guests => Take(owner.PumloId, guests)).RegisterTo(_end.Token);
    }

    /// <summary>The live's owner, then its guests.</summary>
    public ReadOnlyReactiveProperty<IReadOnlyList<string>> OnStage => _onStage;

    /// <summary>Emits when a profile has been fetched.</summary>
    public Observable<Unit> Changed => _changed;

    /// <summary>The name of a user who is not known yet is empty until their profile has been fetched.</summary>
    public Person this[string? pumloId]
    {
        get
        {
            var id = pumloId ?? "";
            if (_people.TryAdd(id, new(id, "", "")) && id != "")
                FetchAsync(id).Forget();
            return _people[id];
        }
    }

    public void Dispose() => _end.Cancel();

    private void Take(string owner, IReadOnlyList<CollabUser> guests)
    {
        foreach (var guest in guests)
            _people[guest.PumloId] = new(guest.PumloId, guest.Nickname, guest.IconUrl);
        string[] ids = [owner, .. guests.Select(static guest => guest.PumloId)];
        if (!ids.SequenceEqual(_onStage.Value))
            _onStage.Value = ids;
    }

    private async Task FetchAsync(string pumloId)
    {
        var response = await NetworkUtil.RetryAFewTimesAsync(cancel => _streamers.FetchUserAsync(pumloId, cancel), _errorHandler, _end.Token);
        if (response.Result?.Streamer is not { } user)
            return;
        _people[pumloId] = new(pumloId, user.Nickname, user.IconUrl);
        _changed.OnNext(default);
    }
}

public sealed record Person(string PumloId, string Name, string IconUrl);
