/*
 * Turns a description of layers into one texture per layer. LoadAvatarAsync has to finish before
 * an export that includes avatar layers, because drawing throws while the avatar or its clothes
 * are incomplete. ExportAsync takes the layers in turn: it loads a layer's textures and pose,
 * waits for the end of the frame, then poses, aims, renders and reads back. The layers share one
 * avatar, one camera and the avatar's materials, so they can't be drawn in parallel.
 */
namespace Tesmira.Features;

/// <summary>Poses an avatar of its own, off stage, and renders it into stamps and other images. It runs one export at a time.</summary>
public sealed class AvatarImageExporterHolder : Component
{
    private const int DefaultResolution = 512;
    private const int AvatarRenderTextureSize = 1024;
    private const int HighResAvatarRenderTextureSize = 2048;
    private const float OutlineMagnification = 2;

    private static readonly NameHash OutlineWidth = "_OutlineWidth";

    [Authored]
    private readonly AvatarModerator _avatar;

    [Authored]
    private readonly Camera _avatarCamera;

    [Inject]
    private readonly IMyResourceLoader _resourceLoader;

    /// <summary>The images of this avatar that are in the gallery: after a failed upload all are made again.</summary>
    private readonly HashSet<AvatarImageParameter> _shown = [];

    private int _avatarSize = AvatarRenderTextureSize;

    /// <summary>The avatar's body. Parameters have to be those for this body.</summary>
    public Original Original => _avatar.Original;

    /// <summary>
    /// Holds for every later drawing, as nothing here sets the size back. Four times as many pixels
    /// are rendered, while the exported image keeps its size.
    /// </summary>
    public void SetHighResolutionRenderTexture() => _avatarSize = HighResAvatarRenderTextureSize;

    public Task LoadAvatarAsync(UserAvatar avatar, CancellationToken cancellationToken)
    {
        // With another avatar the same parameters give new images, so they count as not yet shown.
        _shown.Clear();
        return _avatar.ReloadAvatarDirectAsync(avatar, cancellationToken);
    }

    /// <summary>A texture for each layer.</summary>
    /// <exception cref="InvalidDataException">The avatar, something that it wears or a pose is missing.</exception>
    public async Task<List<AvatarImageExportResult>> ExportAsync(
        AvatarImageParameter parameter,
        AvatarImageExportOptions options,
        CancellationToken cancellationToken
    )
    {
        var size = parameter.Resolution == Vector2.Zero ? new Vector2(DefaultResolution) : parameter.Resolution;
        var results = new List<AvatarImageExportResult>();
        try
        {
            // With AvatarLayerOnly, a background and an avatar layer give one result, but a lone
            // background is still exported.
            foreach (var layer in parameter.AvatarImageLayerList)
                if (layer.IsAvatarLayer || !options.AvatarLayerOnly || !parameter.HasMultipleLayer)
                    results.Add(new(await ExportAsync(layer, size, options, cancellationToken), layer.Type, layer.Order));
            results.ForEach(static result => ScreenshotDebugUI.SetTexture(result.Texture));
            // Add returns false for a parameter already shown, so a repeated export adds no second
            // cell. The gallery draws its own copy, and the textures stay with the caller.
            if (_shown.Add(parameter))
                Owner.GetAbove<AvatarImageGallery>()?.Add(results, options.FlipVertical);
            return results;
        }
        catch
        {
            // After a failure or a cancellation the caller gets no list, so the finished layers
            // have to be destroyed here.
            results.ForEach(static result => result.Texture.Destroy());
            throw;
        }
    }

    /// <summary>Items that load late bring a new character, which the exporter's camera must see as well.</summary>
    protected override void OnCreate() =>
        _avatar.OnAvatarConstructed.Subscribe(_ => _avatar.CharacterView?.Transform.SetLayerRecursivelyIgnoreGift(LayerValue.PauseLayer)).AddTo(this);

    private async Task<ImageTexture> ExportAsync(AvatarImageLayer layer, Vector2 size, AvatarImageExportOptions options, CancellationToken cancel)
    {
        using var unLoader = new AssetBundleMemoryUnLoader();
        var backgrounds = LoadAllAsync(layer.BackgroundTextureNameList);
        var foregrounds = LoadAllAsync(layer.ForegroundTextureNameList);
        var mask = LoadAsync(layer.AvatarMaskTextureName);
        // The texture loads have already started and run alongside this one. A pose that is
        // missing stays null until DrawAvatar throws.
        var pose = layer.IsTextureOnly() ? null : await _resourceLoader.LoadAvatarImagePoseAsync(layer.PoseName, unLoader, cancel);
        await Task.WhenAll(backgrounds, foregrounds, mask);
        // Nothing after this awaits, so the pose is set, drawn and read without a frame in
        // between.
        await App.Frame.Next(Stage.EndOfFrame, cancel);

        using var collage = new Collage((int)size.X, (int)size.Y, options.FlipVertical);
        Array.ForEach(backgrounds.Result, collage.DrawStretched);
        if (!layer.IsTextureOnly())
            DrawAvatar(collage, layer, pose, mask.Result);
        Array.ForEach(foregrounds.Result, collage.DrawStretched);
        return collage.Read();

        Task<Texture?[]> LoadAllAsync(IEnumerable<string> names) =>
            Task.WhenAll(names.Select(name => LoadAsync(AvatarImageTextureUtil.Localize(name, options))));

        async Task<Texture?> LoadAsync(string name) => name == "" ? null : await _resourceLoader.LoadAvatarImageTexture(name, unLoader, cancel);
    }

    /// <summary>Poses and draws within one frame, so that no animation changes the pose in between.</summary>
    private void DrawAvatar(Collage collage, AvatarImageLayer layer, DevPoseParameter? pose, Texture? mask)
    {
        if (_avatar.CharacterView is not { } character || !_avatar.Loader.IsComplete || pose == null)
            throw new InvalidDataException($"There is no avatar, or it lacks clothes or the pose {layer.PoseName}.");
        // The pose comes first: the springs settle on it, and Aim reads the bone positions that it
        // gives.
        pose.LoadToAvatar(character.GetSkeleton(), _avatar.Controller);
        SpringBoneUtil.ForceCalmDownSpringBone(character.Transform);
        Aim(layer, character);
        var outlines = layer.IsThickOutline ? OutlinesOf(character) : [];
        var target = RenderTarget.Borrow(_avatarSize, _avatarSize, depthBits: 24);
        using var whiteLight = PartyParroter.Pause();
        try
        {
            outlines.ForEach(static outline => outline.Material.Set(OutlineWidth, outline.Width * OutlineMagnification));
            App.Graphics.Draw(_avatarCamera, target);
            collage.DrawCropped(target, mask);
        }
        finally
        {
            // The materials are shared, so without this a width of 1.5 would stay at 3 and become
            // 6 in the next export.
            outlines.ForEach(static outline => outline.Material.Set(OutlineWidth, outline.Width));
            target.Return();
        }
    }

    private void Aim(AvatarImageLayer layer, ICharacterView character)
    {
        // The name of the enum member is also the bone's name, so renaming one breaks the lookup.
        // Without a bone the holder's origin is the focus.
        var bone = layer.FocusType == AvatarImageParameter.FocusType.None ? null : character.GetTransform(layer.FocusType.ToString());
        var camera = _avatarCamera.Owner;
        camera.LocalAngles = layer.CameraRotation;
        // Offset and distance follow the camera's own axes, so its angles must be set before.
        // Offset (0, 0.1, 0) and distance 2 give (0, 0.1, -2), or (0, 0.1, 2) after a half turn
        // about Y.
        var fromFocus = Vector3.Transform(layer.FocusTargetOffset - Vector3.UnitZ * layer.CameraDistance, camera.LocalRotation);
        camera.LocalPosition = (bone == null ? Vector3.Zero : bone.Position - Owner.Position) + fromFocus;
        _avatarCamera.BackAwayFromHeadwear(character);
    }

    /// <summary>
    /// A material used by two renderers is listed twice. Both entries hold the unchanged width,
    /// because the list is complete before any width is set, so it is doubled only once.
    /// </summary>
    private static List<(Material Material, float Width)> OutlinesOf(ICharacterView character) =>
        [
            .. character
                .Transform.GetAllBelow<Renderer>(inactiveToo: true)
                .SelectMany(static renderer => renderer.SharedMaterials)
                .Where(static material => material != null && material.Has(OutlineWidth))
                .Select(static material => (material, material.GetFloat(OutlineWidth))),
        ];

    public sealed class Factory : Factory<AvatarImageExporterHolder>;
}
