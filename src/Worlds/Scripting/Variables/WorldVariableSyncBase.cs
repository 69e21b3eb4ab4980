namespace Tesmira.Worlds;

/// <summary>
/// Keeps a variable the same on every device. The sender's value is authoritative. A receiver sends its change as an edit of the version that it saw,
/// which is applied wherever that version is still current. A device that applied another edit than the sender is corrected by the sender's next
/// data.
/// </summary>
public abstract class WorldVariableSyncBase : WorldSyncMonoBehaviour
{
    /// <summary>Data that comes this soon after a local edit was probably sent before it.</summary>
    private const float EditProtectionSeconds = 1;

    private bool _isDirty;
    private bool _ignoreValueUpdate;
    private int _version;
    private double _manualUpdateTimestamp = double.NegativeInfinity;

    /// <summary>When an edit was applied that the sender's data does not hold yet.</summary>
    private double _unconfirmedSince = double.PositiveInfinity;

    /// <summary>The last data received while an edit was protected, to be applied afterwards: persistent data is sent only once.</summary>
    private Dunmere.WorldVariable? _deferredData;

    [Authored("usePersistentMessage")]
    public bool IsPersistent { get; set; }

    [Authored]
    public bool AllowReceiverEdit { get; set; } = true;

    /// <summary>Viewers who aren't members may edit too.</summary>
    [Authored]
    public bool AllowAnonymous { get; set; }

    public override bool UsePersistentMessage => IsPersistent;
    public override bool AllowDispatchEventFromAnonymousUser => AllowAnonymous;
    public override bool IsDirty => _isDirty;
    public override bool IsUnconfirmed => App.Time.Real - _unconfirmedSince > EditProtectionSeconds;

    /// <summary>Null for what cannot be written.</summary>
    protected abstract IWorldBoxedValue? Value { get; }

    protected abstract Observable<Unit> OnValueChanged { get; }

    private bool IsEditProtected => !IsSender && AllowReceiverEdit && App.Time.Real - _manualUpdateTimestamp < EditProtectionSeconds;

    public override void OnInitialized(byte[]? latestData)
    {
        if (Value is null)
            return;
        if (latestData is not null)
            SetData(latestData);
        OnValueChanged.Where(_ => !_ignoreValueUpdate).Subscribe(_ => OnLocalChange()).AddTo(this);
        if (AllowReceiverEdit)
            OnReceiveEventAsObservable.Subscribe(edit => AcceptMutation(edit.Message)).AddTo(this);
    }

    public override byte[] GetData() => CreateProtoWorldVariable().ToByteArray();

    public override void SetData(byte[] data)
    {
        var proto = Dunmere.WorldVariable.Parser.ParseFrom(data);
        _deferredData = IsEditProtected && IsPersistent ? proto : null;
        if (!IsEditProtected)
            ApplySenderData(proto);
    }

    public override void SyncUpdate()
    {
        if (_deferredData is not { } proto || IsEditProtected)
            return;
        _deferredData = null;
        ApplySenderData(proto);
    }

    public override void ClearIsDirty() => _isDirty = false;

    private void OnLocalChange()
    {
        _manualUpdateTimestamp = App.Time.Real;
        _unconfirmedSince = App.Time.Real;
        var beforeVersion = _version++;
        if (IsSender)
            _isDirty = true;
        else if (AllowReceiverEdit)
            DispatchEvent(new Dunmere.WorldVariableMutation { BeforeVersion = beforeVersion, Variable = CreateProtoWorldVariable() }.ToByteArray());
    }

    private void AcceptMutation(byte[] data)
    {
        if (WorldWire.TryParse(Dunmere.WorldVariableMutation.Parser, data) is not { Variable: { } proto } edit || edit.BeforeVersion != _version)
            return;
        _deferredData = null;
        _unconfirmedSince = App.Time.Real;
        SetProtoWorldVariable(proto);
    }

    private void ApplySenderData(Dunmere.WorldVariable proto)
    {
        _unconfirmedSince = double.PositiveInfinity;
        SetProtoWorldVariable(proto);
    }

    private Dunmere.WorldVariable CreateProtoWorldVariable() =>
        Value is { } value ? WorldVariableSyncHelper.CreateProtoWorldVariable(_version, value) : new();

    private void SetProtoWorldVariable(Dunmere.WorldVariable proto)
    {
        if (Value is not { } value)
            return;
        _ignoreValueUpdate = true;
        try
        {
            WorldVariableSyncHelper.TrySetProtoWorldVariable(value, proto, out var modified);
            _isDirty |= modified;
            _version = proto.Version;
        }
        finally
        {
            _ignoreValueUpdate = false;
        }
    }
}

/// <summary>Replicates a variable of the scene; the world's owner sends it.</summary>
public sealed class WorldVariableSync : WorldVariableSyncBase
{
    [Authored]
    private readonly WorldValueSourceProvider _variable;

    [Inject]
    private readonly WorldActionContext _contextProvider;

    protected override string SyncTypeTag => "wvar";

    protected override IWorldBoxedValue? Value
    {
        get
        {
            using var scope = _contextProvider.CreateScope();
            return _variable.IsReadOnly(scope.Context) ? null : _variable.GetBoxedValue(scope.Context);
        }
    }

    protected override Observable<Unit> OnValueChanged
    {
        get
        {
            using var scope = _contextProvider.CreateScope();
            return _variable.OnValueChanged(scope.Context);
        }
    }
}
