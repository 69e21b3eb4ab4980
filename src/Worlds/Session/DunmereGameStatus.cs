namespace Tesmira.Worlds;

/// <summary>What the owner decides for the whole world.</summary>
public sealed class DunmereGameStatus : IWorldPersistentMessage
{
    public ReactiveProperty<int> ThemeIndex { get; } = new();
    public ReactiveProperty<bool> PlayBgm { get; } = new(true);

    /// <summary>For viewers; members have their own setting.</summary>
    public ReactiveProperty<bool> ShowNameplate { get; } = new(true);

    /// <summary>Null until the owner has published one.</summary>
    public ReactiveProperty<DunmereGameStatusMatchConfig?> MatchConfig { get; } = new();

    public Observable<Unit> OnUpdated =>
        Observable.Merge(ThemeIndex.AsUnitObservable(), PlayBgm.AsUnitObservable(), ShowNameplate.AsUnitObservable(), MatchConfig.AsUnitObservable());

    public byte[] ToBytes() =>
        new Dunmere.DunmereGameStatus
        {
            ThemeIndex = ThemeIndex.Value,
            PlayBgm = PlayBgm.Value,
            ShowNameplate = ShowNameplate.Value,
            MatchConfig = MatchConfig.Value is { } config
                ? new() { AllowVisitor = config.AllowVisitor, MaxVisitorCount = config.MaxVisitorCount }
                : null,
        }.ToByteArray();

    public void Replace(byte[] bytes)
    {
        var status = Dunmere.DunmereGameStatus.Parser.ParseFrom(bytes);
        ThemeIndex.Value = status.ThemeIndex;
        PlayBgm.Value = status.PlayBgm;
        ShowNameplate.Value = status.ShowNameplate;
        if (status.MatchConfig is { } config)
            MatchConfig.Value = new(config.AllowVisitor, config.MaxVisitorCount);
    }
}

public sealed record DunmereGameStatusMatchConfig(bool AllowVisitor, int MaxVisitorCount);

/// <summary>This device's settings for visitors. Those of the owner are published in the status.</summary>
public sealed class DunmereMatchConfig
{
    public ReactiveProperty<bool> AllowVisitor { get; } = new();
    public ReactiveProperty<int> MaxVisitorCount { get; } = new();
}
