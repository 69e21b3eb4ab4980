namespace Tesmira.Worlds;

/// <summary>Shows the icon of the world to which a switcher leads.</summary>
public sealed class WorldGameIconLoader : Component, IWorldSwitcherTarget
{
    [Authored]
    private readonly TextureImage? _targetWorldIconImage;

    [Authored]
    private readonly MeshRenderer? _targetWorldIconMesh;

    [Authored]
    private readonly string _targetTextureName = "_MainTex";

    [Inject]
    private readonly WorldGameLookup _lookup;

    [Authored]
    public string Id { get; private set; } = "";

    [Authored]
    public string SwitchServiceName { get; private set; } = "";

    public async Task SetupAsync(string serviceName, CancellationToken cancellationToken)
    {
        SwitchServiceName = serviceName;
        Show(null);
        var icon = await _lookup.LoadIconAsync(await _lookup.FindAsync(serviceName, cancellationToken), cancellationToken);
        // A later call wins, whichever answer comes first.
        if (serviceName == SwitchServiceName)
            Show(icon);
    }

    protected override void OnStart()
    {
        Show(null);
        if (SwitchServiceName != "")
            SetupAsync(SwitchServiceName, Lifetime).Forget();
    }

    private void Show(Texture? icon)
    {
        _targetWorldIconImage.Show(icon);
        if (_targetWorldIconMesh == null)
            return;
        _targetWorldIconMesh.OwnValues().Set(_targetTextureName, icon);
        _targetWorldIconMesh.Enabled = icon != null;
    }
}

/// <summary>The records and icons of other worlds. The icons live as long as this world.</summary>
public sealed class WorldGameLookup(GameRepository gameRepository, NetworkImageRepository imageRepository) : IDisposable
{
    private readonly List<ImageTexture> _icons = [];

    /// <summary>Null when there is no such world.</summary>
    public async Task<LiveGameForPrepare?> FindAsync(string serviceName, CancellationToken cancel) =>
        (await RetryUntilOkAsync(() => gameRepository.GetGameInfoAsync(serviceName, cancel), cancel)).Result;

    /// <summary>Null for a world without an icon.</summary>
    public async Task<Texture?> LoadIconAsync(LiveGameForPrepare? game, CancellationToken cancel)
    {
        if (game is not { IconUrl: not "" })
            return null;
        var icon = (await RetryUntilOkAsync(() => imageRepository.GetImageAsync(game.IconUrl, cancel), cancel)).Result!;
        _icons.Add(icon);
        return icon;
    }

    public void Dispose() => _icons.ForEach(static icon => icon.Destroy());

    /// <summary>Retries until it succeeds: a portal must work and show its icon as soon as the servers are available again.</summary>
    private static Task<APIResponse<T>> RetryUntilOkAsync<T>(Func<Task<APIResponse<T>>> ask, CancellationToken cancel) =>
        NetworkUtil.RepeatUntilAsync(static response => response.Ok, ask, cancel);
}
