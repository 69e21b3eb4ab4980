namespace Tesmira.Features;

/// <summary>
/// Shows the background and the floor of an avatar's look, which are worn like any other item. It keeps those of every place on stage and
/// shows those of one. The camera clears to white, or to the colour of a plain background.
/// </summary>
public sealed class AvatarBackground : Component, IAvatarBackground
{
    private const float MissingPiecesRetrySeconds = 60;

    private readonly Dictionary<AvatarType, IReadOnlyList<Part>> _worn = [];
    private readonly Subject<Unit> _onShown = new();

    /// <summary>The camera that sees it; null for the main one.</summary>
    [Authored]
    private readonly Camera? _overrideCamera;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly NetworkImageFileCacheService _networkImageFileCacheService;

    [Inject]
    private readonly IConfiguration _configuration;

    [Inject]
    private readonly LightColorService _lightColorService;

    /// <summary>The stage's own camera, kept because a world has a main camera and a sky of its own for a while.</summary>
    private Camera? _camera;

    private AvatarType _target = AvatarType.Local;
    private CancellationTokenSource? _reloadCts;
    private BackgroundPiece? _background;
    private BackgroundPiece? _floor;

    /// <summary>After each load. Pieces that could not be loaded are tried again later, and this emits again.</summary>
    public Observable<Unit> OnShown => _onShown;

    /// <summary>Texture and colour of the current background, for other surfaces such as furniture. Null without a background.</summary>
    public ShaderValues? BackgroundSurface => _background?.Surface;

    public ShaderValues? FloorSurface => _floor?.Surface;

    private bool IsComplete => _background?.IsComplete != false && _floor?.IsComplete != false;

    /// <summary>Shows the background and floor of the avatar at another place. Until they are known, the old ones stay: a stage is never white.</summary>
    public void SetTarget(AvatarType avatarType)
    {
        if (avatarType == _target)
            return;
        _target = avatarType;
        if (_worn.TryGetValue(avatarType, out var parts))
            ShowAsync(parts, Lifetime).Forget();
        else
            CancellationTokenSourceHelper.SafeRelease(ref _reloadCts);
    }

    /// <summary>Stores the background and floor that an avatar wears, and shows them if its place is the current one.</summary>
    public async Task ReloadAsync(AvatarType avatarType, IEnumerable<Part> parts, CancellationToken cancellationToken)
    {
        _worn[avatarType] = [.. parts.Where(part => part.Name != Part.Blank)];
        if (avatarType == _target)
            await ShowAsync(_worn[avatarType], cancellationToken);
    }

    /// <summary>Forgets the avatar of a place. What is shown stays until the next look: after a game the same avatar comes back.</summary>
    public void Clear(AvatarType avatarType)
    {
        if (_worn.Remove(avatarType) && avatarType == AvatarType.Remote0)
            _avatarService.UpdateRemote0BackgroundConstructionStatus(false);
    }

    /// <summary>Removes what is shown, after a download has replaced its content. A look with the same items would otherwise keep it.</summary>
    public void ForgetContent()
    {
        DisposePieces();
        UpdateCameraAndLight();
    }

    public void SetVisibility(bool visible)
    {
        Owner.Active = visible;
        UpdateCameraAndLight();
    }

    /// <summary>Changes at once how often the image of a user-made item repeats; 0 leaves an axis as it is.</summary>
    public void UpdateCreatorTilingXY(int partsSetId, int tilingX, int tilingY)
    {
        foreach (var piece in new[] { _background, _floor })
            if (piece?.Part.PartsSetId == partsSetId)
                piece.Tile(tilingX, tilingY);
    }

    protected override void OnDestroy()
    {
        DisposePieces();
        ResetLight();
    }

    private async Task ShowAsync(IReadOnlyList<Part> parts, CancellationToken cancellationToken)
    {
        var newest = CancellationTokenSourceHelper.Recreate(ref _reloadCts);
        using var ending = CancellationTokenSource.CreateLinkedTokenSource(newest, cancellationToken);
        _avatarService.UpdateRemote0BackgroundConstructionStatus(false);
        await ReplaceAsync(parts, ending.Token);
        _avatarService.UpdateRemote0BackgroundConstructionStatus(_target == AvatarType.Remote0);
        RetryMissingPiecesAsync(parts, newest).Forget();
    }

    /// <summary>Tries again to load missing pieces, until another look is shown.</summary>
    private async Task RetryMissingPiecesAsync(IReadOnlyList<Part> parts, CancellationToken untilNextLook)
    {
        while (!IsComplete)
        {
            await App.Frame.Delay(MissingPiecesRetrySeconds, untilNextLook);
            await ReplaceAsync(parts, untilNextLook);
        }
    }

    private async Task ReplaceAsync(IReadOnlyList<Part> parts, CancellationToken cancellationToken)
    {
        await Task.WhenAll(
            ReplaceAsync(_background, parts.LastOrDefault(part => part.Slot == Slot.Background), ShowBackground, cancellationToken),
            ReplaceAsync(_floor, parts.LastOrDefault(part => part.Slot == Slot.Floor), floor => _floor = floor, cancellationToken)
        );
        _onShown.OnNext(default);
    }

    /// <summary>The old piece stays until the new one is there, so that the stage does not flash.</summary>
    private async Task ReplaceAsync(BackgroundPiece? shown, Part? next, Action<BackgroundPiece?> take, CancellationToken cancellationToken)
    {
        if (next is not null && shown is { IsComplete: true } && shown.Shows(next))
            return;
        var piece = next is null
            ? null
            : await BackgroundPiece.LoadAsync(next, Owner, _networkImageFileCacheService, _configuration, cancellationToken);
        shown?.Dispose();
        take(piece);
        piece?.Show();
    }

    private void ShowBackground(BackgroundPiece? background)
    {
        _background = background;
        UpdateCameraAndLight();
    }

    private void DisposePieces()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _reloadCts);
        _background?.Dispose();
        _floor?.Dispose();
        _background = null;
        _floor = null;
    }

    private void UpdateCameraAndLight()
    {
        if (_camera == null)
            _camera = _overrideCamera != null ? _overrideCamera : App.Scene.MainCamera;
        if (_camera != null)
            _camera.Background = (Owner.Active ? _background?.Color : null) ?? Color.White;
        ResetLight();
    }

    /// <summary>Undoes the party background's light. Rooms may have changed the light meanwhile, so no earlier value is restored.</summary>
    private void ResetLight() => PartyParroter.ResetMainDirectionalLight(_lightColorService.GlobalLightColor.CurrentValue);
}
