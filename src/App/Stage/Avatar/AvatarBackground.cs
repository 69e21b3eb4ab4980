namespace Tesmira.Features;

/// <summary>
/// Shows the background and the floor that an avatar wears, like any other item. Every place on stage tells what its avatar wears;
/// that of one place is on show. Who wears none, or has chosen no colour, stands on the stage as it is.
/// </summary>
public sealed class AvatarBackground : Component
{
    private readonly Dictionary<AvatarType, IReadOnlyList<Part>> _worn = [];
    private readonly BackgroundPiece _background = new(Slot.Background);
    private readonly BackgroundPiece _floor = new(Slot.Floor);

    /// <summary>The camera that sees it; null for the main one.</summary>
    [Authored]
    private readonly Camera? _overrideCamera;

    /// <summary>What is behind the stage while no background is worn.</summary>
    [Authored]
    private readonly SceneObject? _sky;

    [Inject]
    private readonly AvatarService _avatarService;

    private AvatarType _target = AvatarType.Local;
    private CancellationTokenSource? _reloadCts;
    private Camera? _camera;
    private Color _stageColor;

    /// <summary>Shows what the avatar of another place wears.</summary>
    public void SetTarget(AvatarType avatarType)
    {
        if (avatarType == _target)
            return;
        _target = avatarType;
        if (_worn.TryGetValue(avatarType, out var parts))
            ShowAsync(parts, Lifetime).Forget();
    }

    /// <summary>Takes in what an avatar wears, and shows it if its place is the one on show.</summary>
    public async Task ReloadAsync(AvatarType avatarType, IEnumerable<Part> parts, CancellationToken cancellationToken)
    {
        _worn[avatarType] = [.. parts.Where(part => part.Name != Part.Blank)];
        if (avatarType == _target)
            await ShowAsync(_worn[avatarType], cancellationToken);
    }

    /// <summary>Forgets the avatar of a place.</summary>
    public void Clear(AvatarType avatarType)
    {
        if (!_worn.Remove(avatarType))
            return;
        if (avatarType == AvatarType.Remote0)
            _avatarService.UpdateRemote0BackgroundConstructionStatus(false);
        if (avatarType != _target)
            return;
        TakeDown();
        ShowColors();
    }

    public void SetVisibility(bool visible)
    {
        Owner.Active = visible;
        ShowColors();
    }

    protected override void OnDestroy() => TakeDown();

    private async Task ShowAsync(IReadOnlyList<Part> parts, CancellationToken cancellationToken)
    {
        var newest = CancellationTokenSourceHelper.Recreate(ref _reloadCts);
        using var ending = CancellationTokenSource.CreateLinkedTokenSource(newest, cancellationToken);
        _avatarService.UpdateRemote0BackgroundConstructionStatus(false);
        await Task.WhenAll(_background.ShowAsync(parts, Owner, ending.Token), _floor.ShowAsync(parts, Owner, ending.Token));
        ShowColors();
        _avatarService.UpdateRemote0BackgroundConstructionStatus(_target == AvatarType.Remote0);
    }

    private void TakeDown()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _reloadCts);
        _background.TakeDown();
        _floor.TakeDown();
    }

    /// <summary>The plain background is nothing but the colour behind everything.</summary>
    private void ShowColors()
    {
        if (_camera == null)
        {
            _camera = _overrideCamera != null ? _overrideCamera : App.Scene.MainCamera;
            _stageColor = _camera != null ? _camera.Background : default;
        }
        var shown = Owner.Active ? _background.Part : null;
        var isPlain = shown is { Id: Part.ID_Bg0001_Mono0001_Background };
        var color = default(Color);
        var isColored = isPlain && Color.TryParse(shown!.Color1, out color);
        if (_sky != null)
            _sky.Active = shown is null || (isPlain && !isColored);
        if (_camera != null)
            _camera.Background = isColored ? color : _stageColor;
    }
}
