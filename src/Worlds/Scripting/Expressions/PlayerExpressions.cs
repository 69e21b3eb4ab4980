/*
 * Lets world scripts read facts about the match and its players: the member count, the user's own
 * player, a player's id, role and personal variables, and whether a ridable item is free. Each
 * expression works out its result in OnGetValue at the moment it is read. Those with inputs leave
 * change reporting to the base class, which follows Inputs; the two without any override
 * OnInputsChanged to listen to the match or the action context instead.
 */
namespace Tesmira.Worlds;

/// <summary>Like <see cref="WorldMatchMemberRole"/>, with a value for users who aren't members.</summary>
public enum WorldMemberRole
{
    /// <summary>
    /// WorldPlayerGetRoleExpression returns these as numbers: Viewer is 0, Owner 1, CollabUser 2
    /// and Visitor 3. Inserting or reordering values changes what scripts get from it.
    /// </summary>
    Viewer,
    Owner,
    CollabUser,
    Visitor,
}

public sealed class WorldGetMemberCountExpression : WorldExpression<int>
{
    [Inject]
    private readonly WorldMatchManager? _matchManager;

    protected override IWorldValueSourceProvider[] Inputs => [];

    /// <summary>
    /// Match is not read until initialization reports true. Prepend then notifies at once, so a
    /// subscriber can reread the count without waiting for the next update, and Switch drops the
    /// previous match's stream if true is reported again. Without a manager nothing is reported and
    /// the count reads as 0.
    /// </summary>
    protected override Observable<Unit> OnInputsChanged(IWorldVariableContext context) =>
        _matchManager
            ?.IsInitialized.Where(static isInitialized => isInitialized)
            .Select(_ => _matchManager.Match.OnUpdated.Prepend(Unit.Default))
            .Switch()
        ?? Observable.Empty<Unit>();

    protected override int OnGetValue(IWorldVariableContext context) => _matchManager?.Match.MembersCount ?? 0;
}

public sealed class WorldGetMyPlayerExpression : WorldExpression<WorldPlayer>
{
    [Inject]
    private readonly WorldActionContext _actionContext;

    protected override IWorldValueSourceProvider[] Inputs => [];

    /// <summary>
    /// An added player is reported one frame late, a leaving one without delay. The filter stands
    /// after the merge, so IsMyAvatar is tested on an added player only once the delay is over.
    /// </summary>
    protected override Observable<Unit> OnInputsChanged(IWorldVariableContext context) =>
        _actionContext
            .OnPlayerAdded.DelayFrame(1, App.Frame.Provider(Stage.Update))
            .Merge(_actionContext.OnBeforePlayerRemoved)
            .Where(static player => player.IsMyAvatar)
            .AsUnitObservable();

    /// <summary>Unlike in dispatchers, the user's player can still be read while the event of its leaving is handled.</summary>
    protected override WorldPlayer? OnGetValue(IWorldVariableContext context) => _actionContext.FindMyPlayer(leavingToo: true);
}

public sealed class WorldPlayerFindByMemberIdExpression : WorldExpression<WorldPlayer>
{
    [Authored]
    private readonly WorldIntProperty _memberId = new();

    [Inject]
    private readonly WorldActionContext _actionContext;

    protected override IWorldValueSourceProvider[] Inputs => [_memberId];

    /// <summary>
    /// Only a change of the id is reported. When a player with that id joins or leaves, the next
    /// read can give another result without a notification.
    /// </summary>
    protected override WorldPlayer? OnGetValue(IWorldVariableContext context) => _actionContext.FindPlayer(_memberId.GetValue(context));
}

public sealed class WorldPlayerGetMemberIdExpression : WorldExpression<int>
{
    [Authored]
    private readonly WorldPlayerProperty _player = new();

    protected override IWorldValueSourceProvider[] Inputs => [_player];

    /// <summary>
    /// InvalidMemberId is the result when the player has no live member, so test for it before
    /// using the number as an id.
    /// </summary>
    protected override int OnGetValue(IWorldVariableContext context) =>
        _player.GetValue(context).LiveMember?.MemberId ?? WorldMatchMember.InvalidMemberId;
}

/// <summary>The player's <see cref="WorldMemberRole"/> as a number.</summary>
public sealed class WorldPlayerGetRoleExpression : WorldExpression<int>
{
    [Authored]
    private readonly WorldPlayerProperty _player = new();

    protected override IWorldValueSourceProvider[] Inputs => [_player];

    protected override int OnGetValue(IWorldVariableContext context) => (int)_player.GetValue(context).Role;
}

/// <summary>Only reports when the player changes; for changes of the value use a <see cref="WorldPersonalVariableObserver"/>.</summary>
public abstract class WorldGetPersonalExpression<T> : WorldExpression<T>
{
    [Authored]
    private readonly WorldPersonalVariableDefinition<T> _definition;

    [Authored]
    private readonly WorldPlayerProperty _player = new();

    protected override IWorldValueSourceProvider[] Inputs => [_player];

    /// <summary>
    /// The variable is looked up under the live member's id. No live member and a failed lookup
    /// both give the default, so a script can't tell them from a stored false or 0.
    /// </summary>
    protected override T? OnGetValue(IWorldVariableContext context) =>
        _player.GetValue(context).LiveMember is { } member && _definition.TryGetValue(member.MemberId, out var value) ? value : default;
}

public sealed class WorldGetPersonalBoolExpression : WorldGetPersonalExpression<bool>;

public sealed class WorldGetPersonalIntExpression : WorldGetPersonalExpression<int>;

/// <summary>Whether one of the items is free.</summary>
public sealed class WorldIsRidableExpression : WorldExpression<bool>
{
    [Authored]
    private readonly WorldListRidableItemProperty _list = new();

    protected override IWorldValueSourceProvider[] Inputs => [_list];

    protected override bool OnGetValue(IWorldVariableContext context) => _list.FindFree(context) is not null;
}
