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
    private const float RetrySeconds = 10;

    private readonly List<ImageTexture> _icons = [];

    /// <summary>Asks until the servers tell: whoever stands before a portal did not ask, and wants it to work later.</summary>
    public async Task<LiveGameForPrepare> FindAsync(string serviceName, CancellationToken cancel)
    {
        while (true)
        {
            if (await gameRepository.GetGameInfoAsync(serviceName, cancel) is { Result: { } game })
                return game;
            await App.Frame.Delay(RetrySeconds, cancel);
        }
    }

    public async Task<Texture?> LoadIconAsync(LiveGameForPrepare game, CancellationToken cancel)
    {
        if (game is not { IconUrl: not "" } || await imageRepository.GetImageAsync(game.IconUrl, cancel) is not { Ok: true, Result: var icon })
            return null;
        _icons.Add(icon);
        return icon;
    }

    public void Dispose() => _icons.ForEach(static icon => icon.Destroy());
}
