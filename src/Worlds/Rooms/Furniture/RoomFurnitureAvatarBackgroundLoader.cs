/*
 * Copies the background and floor of one avatar in the room onto renderers of the piece. OnStart
 * finds the first avatar that has the wanted role and a background holder, and reloads the unseen
 * AvatarBackground whenever that holder's parts change. The piece's surfaces are hidden during the
 * load; once OnShown fires, Apply copies texture, crop and tint to them and shows them again.
 */
namespace Tesmira.Worlds;

/// <summary>Shows, on a piece's own surfaces, the background and the floor that the room's owner wears.</summary>
public sealed class RoomFurnitureAvatarBackgroundLoader : Component
{
    private static readonly NameHash MainTex = "_MainTex";
    private static readonly NameHash MainTexScale = "_MainTex_ST";
    private static readonly NameHash Tint = "_Color";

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
        // The collab user's avatar is taken where another profile's avatar was launched, otherwise
        // the owner's.
        var role = ProfileAvatarLaunchOption.IsOtherProfileAvatar(_appDataHolder) ? WorldMatchMemberRole.CollabUser : WorldMatchMemberRole.Owner;
        _avatarBackground.SetTarget(AvatarType.Other);
        // Subscribed before the avatars are, so that the first load can't finish unheard.
        _avatarBackground
            .OnShown.Subscribe(_ =>
            {
                Apply(_avatarBackground.BackgroundSurface, _backgroundRenderers);
                Apply(_avatarBackground.FloorSurface, _floorRenderers);
            })
            .AddTo(this);
        // Take(1) settles on one avatar; Switch cancels a reload that newer parts overtake.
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
    }

    private static void Apply(ShaderValues? source, List<Renderer> surfaces)
    {
        // The surfaces then stay hidden, as ReloadAsync left them.
        if (source is null)
            return;
        // A plain surface has only a colour.
        var texture = source.GetTexture(MainTex);
        foreach (var surface in surfaces)
        {
            surface.Overrides = new();
            surface.Overrides.Set(MainTex, texture);
            if (texture != null)
                surface.Overrides.Set(MainTexScale, CenterCrop(texture, surface.Owner.LocalScale));
            // A tint with zero alpha counts as none.
            if (source.GetColor(Tint) is { A: > 0 } tint)
                surface.Overrides.Set(Tint, tint);
            surface.Enabled = true;
        }
    }

    /// <summary>The middle part of the texture that has the surface's aspect ratio.</summary>
    private static Vector4 CenterCrop(Texture texture, Vector3 surface)
    {
        // A surface of 4 by 2 with a square texture gives 2, so part is (1, 0.5) and the offset
        // (0, 0.25): the full width and the middle half of the height. Below 1, the width is
        // cropped instead.
        var excess = surface.X / surface.Y * texture.Height / texture.Width;
        var part = new Vector2(Math.Min(excess, 1), Math.Min(1 / excess, 1));
        return new(part, (1 - part.X) / 2, (1 - part.Y) / 2);
    }
}
