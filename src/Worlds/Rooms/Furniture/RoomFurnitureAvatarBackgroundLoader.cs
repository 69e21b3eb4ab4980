namespace Tesmira.Worlds;

/// <summary>Shows, on a piece's own surfaces, the background and the floor that the room's owner wears.</summary>
public sealed class RoomFurnitureAvatarBackgroundLoader : Component
{
    private static readonly NameHash MainTex = "_MainTex";

    /// <summary>Only a source of materials: nothing of it is seen.</summary>
    [Authored]
    private readonly AvatarBackground _avatarBackground;

    [Authored]
    private readonly List<Renderer> _floorRenderers = [];

    [Authored]
    private readonly List<Renderer> _backgroundRenderers = [];

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly WorldAvatarManager _avatarManager;

    protected override void OnStart()
    {
        var role = ProfileAvatarLaunchOption.IsOtherProfileAvatar(_appDataHolder) ? WorldMatchMemberRole.CollabUser : WorldMatchMemberRole.Owner;
        _avatarBackground.SetTarget(AvatarType.Other);
        _avatarManager
            .PresentAndAddedAvatars.Where(avatar => avatar.Member.Role == role)
            .Select(static avatar => avatar.WorldPlayer.GetFeature<WorldAvatarBackgroundHolder>())
            .WhereNotNull()
            .Take(1)
            .SelectMany(static holder => holder.BackgroundParts.WhereNotNull())
            .SubscribeAwait(async (parts, cancel) => await ReloadAsync(parts, cancel), AwaitOperation.Switch)
            .AddTo(this);
    }

    private async Task ReloadAsync(IReadOnlyList<Part> parts, CancellationToken cancel)
    {
        foreach (var surface in _backgroundRenderers.Concat(_floorRenderers))
            surface.Enabled = false;
        await _avatarBackground.ReloadAsync(AvatarType.Other, parts, cancel);
        // What it showed before is gone only after this frame.
        await App.Frame.Next(cancel);
        Apply("Bg", _backgroundRenderers);
        Apply("Fl", _floorRenderers);
    }

    private void Apply(string prefix, List<Renderer> surfaces)
    {
        if (
            _avatarBackground
                .Owner.GetAllBelow<Renderer>(inactiveToo: true)
                .FirstOrDefault(source => source.Name.StartsWith(prefix, StringComparison.Ordinal))
            is not { SharedMaterials: [var material, ..] }
        )
            return;
        foreach (var surface in surfaces)
        {
            if (material.Has(MainTex))
            {
                surface.Overrides = new();
                surface.Overrides.Set(MainTex, material.GetTexture(MainTex));
            }
            else
                surface.SharedMaterials = [material];
            surface.Enabled = true;
        }
    }
}
