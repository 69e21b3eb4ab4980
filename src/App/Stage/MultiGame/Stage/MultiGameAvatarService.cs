/*
 * Keeps one avatar for each distinct player id and reports the result to the stage. UpdateStatus
 * compares the ids with the current list, reuses, creates and destroys avatars, and publishes the
 * new list; Clear is the same with no players. The state holder below only reads this service and
 * turns its changes into update signals.
 */
namespace Tesmira.Features;

/// <summary>The players' avatars on a game's own stage. They follow their users' faces; only the game places them.</summary>
public sealed class MultiGameAvatarService(AppDataHolder appDataHolder, MultiGameAvatar.Factory avatarFactory)
{
    private readonly ReactiveProperty<IReadOnlyList<MultiGameAvatar>> _avatars = new([]);
    private readonly ReactiveProperty<bool> _isActive = new();
    private IAvatarSource? _localSource;

    /// <summary>In the order of the players.</summary>
    public ReadOnlyReactiveProperty<IReadOnlyList<MultiGameAvatar>> Avatars => _avatars;
    public ReadOnlyReactiveProperty<bool> IsActive => _isActive;
    public bool HasSelfAvatar => GetMultiGameAvatar(appDataHolder.PumloId) != null;

    /// <summary>A game sets this to stop the face tracking.</summary>
    public ReactiveProperty<bool> ShouldDisableTracker { get; } = new();

    public void Setup(IAvatarSource localAvatarSource)
    {
        // Stored before clearing: avatars built on the former source go, and the next UpdateStatus
        // uses this one.
        _localSource = localAvatarSource;
        Clear();
    }

    public MultiGameAvatar? GetMultiGameAvatar(string? pumloId) => _avatars.Value.FirstOrDefault(avatar => avatar.PumloId == pumloId);

    /// <summary>Avatars of players who stay are kept.</summary>
    public void UpdateStatus(IEnumerable<CollabUser> players)
    {
        var before = _avatars.Value;
        var ids = players.Select(static player => player.PumloId).Distinct().ToList();
        if (ids.SequenceEqual(before.Select(static avatar => avatar.PumloId)))
            return;
        // GetMultiGameAvatar still searches the old list while the new one is built. With avatars
        // A and C and players B, A, B, the ids are B and A: B is created, A is kept and C goes.
        _avatars.Value = [.. ids.Select(id => GetMultiGameAvatar(id) ?? Create(id))];
        _isActive.Value = ids.Count > 0;
        // Destroyed only after the new list is out, so subscribers can let go of them first.
        // Avatars already destroyed elsewhere are skipped.
        foreach (var gone in before.Except(_avatars.Value).Where(static avatar => avatar != null))
            gone.Owner.Destroy();
    }

    public void Clear() => UpdateStatus([]);

    private MultiGameAvatar Create(string pumloId)
    {
        var avatar = avatarFactory.Create();
        // The user's own avatar takes the local source; other players, and the user before Setup,
        // get the avatar's remote source.
        var source = (pumloId == appDataHolder.PumloId ? _localSource : null) ?? avatar.Avatar.Owner.Require<RemoteAvatarSource>().AvatarSource;
        // The wrapper ends with the avatar, but disposes only its own face stream, so the local
        // source can serve the next avatar.
        avatar.Setup(pumloId, new PositionDisabledAvatarSource(source).AddTo(avatar));
        avatar.LoadAvatar();
        avatar.SetPosition(0, 0, 0);
        avatar.SetAngle(0, 0, 0);
        return avatar;
    }
}

/// <summary>While a game has avatars of its own, they replace the stage's.</summary>
public sealed class MultiGameAvatarStateHolder(MultiGameAvatarService avatars, AvatarEmoteService emotes) : IAvatarStateHolder
{
    public bool IsActive => avatars.IsActive.CurrentValue;
    public bool ShouldHideLocalAvatar => true;
    public bool IsSelfAvatarShown => avatars.HasSelfAvatar;
    public bool IsOtherAvatarShown => true;
    public bool ShouldDisableTracker => avatars.ShouldDisableTracker.Value;
    public bool ShouldHideBackground => true;

    /// <summary>
    /// The strings name only the cause; the state itself is read from the properties above.
    /// </summary>
    public Observable<string> OnUpdated =>
        Observable
            .Merge(
                avatars.IsActive.Select(static _ => "MultiGameAvatarService"),
                avatars.Avatars.Select(static _ => "Avatars"),
                emotes.IsActive.Select(static _ => "GestureEmoteService"),
                avatars.ShouldDisableTracker.Select(static _ => "ShouldDisableTracker")
            )
            .LastOfFrame();
}
