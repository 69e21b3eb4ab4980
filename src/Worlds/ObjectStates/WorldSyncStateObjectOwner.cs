namespace Tesmira.Worlds;

/// <summary>One state code for the whole world, which switches groups of objects. Members who join later get the current one.</summary>
public sealed class WorldSyncStateObjectOwner : WorldSyncMonoBehaviour
{
    [Authored]
    private readonly List<WorldSyncStageGroup> _syncObjectGroups = [];

    [Authored]
    private readonly List<WorldSyncStateChangerBase> _stateChangers = [];

    [Authored]
    private readonly bool _enableOnlyMatchOwner;

    private byte _sentState;

    public byte State { get; private set; }

    public override bool UsePersistentMessage => true;
    public override bool IsDirty => State != _sentState;

    protected override string SyncTypeTag => "wso";

    /// <summary>A device that isn't the sender can only request changes for its own member.</summary>
    public bool CanChangeState(WorldMatchMember? member) =>
        member is not null
        && (!_enableOnlyMatchOwner || member.Role == WorldMatchMemberRole.Owner)
        && (IsSender || member.MemberId == MatchManager.Me?.MemberId);

    public void ChangeState(WorldMatchMember? member, byte statusCode)
    {
        if (!CanChangeState(member))
            return;
        if (IsSender)
            State = statusCode;
        else
            DispatchEvent([statusCode]);
    }

    public override void OnInitialized(byte[]? latestData)
    {
        SetData(latestData ?? []);
        _stateChangers.ForEach(changer => changer.StateOwner = this);
        _syncObjectGroups.ForEach(group => group.InitializeState(State));
        OnReceiveEventAsObservable
            .Where(_ => IsSender)
            .Subscribe(request => ChangeState(TryGetMatchMember(request.SenderId, out var member) ? member : null, request.Message.FirstOrDefault()))
            .AddTo(this);
    }

    public override byte[] GetData() => [State];

    public override void SetData(byte[] data) => State = data.FirstOrDefault();

    public override void ClearIsDirty() => _sentState = State;

    public override void SyncUpdate()
    {
        foreach (var group in _syncObjectGroups)
            group.ChangeState(State);
    }
}

public abstract class WorldSyncStateChangerBase : Component
{
    /// <summary>Set by the <see cref="WorldSyncStateObjectOwner"/> that lists this component.</summary>
    public WorldSyncStateObjectOwner? StateOwner { get; set; }
}

/// <summary>Sets its state code when a player steps in.</summary>
public sealed class WorldSyncStateChangeTrigger : WorldSyncStateChangerBase
{
    [Authored]
    private readonly int _stateCode;

    protected override void OnContact(in Contact contact)
    {
        if (StateOwner != null && StateOwner.IsSender && WorldPlayer.Entering(contact) is { } player)
            StateOwner.ChangeState(player.Member, (byte)_stateCode);
    }
}

/// <summary>Lets the scene's actions change the state.</summary>
public sealed class WorldSyncStateChangeManualTrigger : WorldSyncStateChangerBase
{
    public bool CanChangeState(WorldMatchMember? member) => StateOwner != null && StateOwner.CanChangeState(member);

    public void ChangeState(WorldMatchMember? member, byte stateCode)
    {
        if (StateOwner != null)
            StateOwner.ChangeState(member, stateCode);
    }
}
