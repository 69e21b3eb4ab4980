/*
 * Photographs closet items on a separate character far from the stage and returns the icons by
 * colour. A preview dresses such a character and gives it a camera that the user can move; taking
 * the icons reads that camera's pose, ends the preview and then dresses a new character for each
 * colour. Backgrounds, floors, contacts and tattoos skip the character and get their icons from
 * textureIcons. The service holds at most one preview, and an earring placement that outlives it.
 */
using static Tesmira.Avatars.PartsSetCategory;

namespace Tesmira.Features;

/// <summary>Makes the icons of an item in each of its colours. In a preview, the user can position the camera for them first.</summary>
public sealed class ClosetIconPhotoService(
    CharacterViewFactory characterFactory,
    PartsMasterService partsMasterService,
    ClosetTextureIcons textureIcons
)
{
    /// <summary>
    /// In metres from the middle to each earring, so at scale 1 the pair is 0.04 apart.
    /// </summary>
    internal const float DefaultPiercingSpace = 0.02f;

    private const string DecalCheekMaskPath = "Tesmira/Images/ClosetIconPhoto/DecalCheekMask";

    /// <summary>
    /// The preview and each icon's character stand at this same spot, so one has to be gone before
    /// the next is photographed.
    /// </summary>
    private static readonly Vector3 StudioPosition = new(30, -30, 0);
    private static readonly Color OutlineBorderColor = new(119 / 255f, 119 / 255f, 119 / 255f);

    private (PartsSet Item, ClosetIconCharacter Character, SceneObject Camera)? _preview;
    /// <summary>
    /// Kept when a preview ends, so that DressAsync can place the earrings of later characters in
    /// the same way.
    /// </summary>
    private (float Space, float Angle, float Scale) _piercing = (DefaultPiercingSpace, 0, 1);

    public static IReadOnlyList<SelectColor> GetAllSelectColor(PartsSet partsSet)
    {
        // Only items that are not a creator's fall back to the colours of their category, when
        // they have none of their own.
        if (!partsSet.IsCreator && partsSet.AvailableColorsCount < 1)
            return ColorUtil.FetchColors(partsSet.CategoryEnum);
        var colors = partsSet.IsCreator ? partsSet.ClosetColors : partsSet.GetAvailableColors()!;
        // A colour's id comes from its position, so reordering the list changes the ids.
        return [.. colors.Select(static (color, index) => SelectColor.OriginalSelection(color, PartsSet.IdOf(index)))];
    }

    /// <summary>How much of the icon the item may fill.</summary>
    public static float GetThumbnailScaleRatio(PartsSet partsSet) =>
        partsSet.CategoryEnum switch
        {
            ColorContact or AccessoryHat or AccessoryEars or DecalTattoo => 0.8f,
            AccessoryArms => IsNail(partsSet) ? 0.8f : 0.9f,
            Hair or Wig or Beard or DecalCheek or DecalMole or Tops or Bottoms or SetClothes or Shoes or AccessoryGlasses or AccessoryBody => 0.9f,
            _ => 1,
        };

    /// <summary>
    /// A ratio of 1 normally means that the category has no icons, so a new category needs a
    /// smaller one to be accepted. Background and Floor also have 1 and are therefore named here.
    /// </summary>
    public static bool CanUseClosetIconPhoto(PartsSet partsSet) =>
        GetThumbnailScaleRatio(partsSet) < 1 || partsSet.CategoryEnum is Background or Floor;

    /// <summary>
    /// Nails share the category AccessoryArms with other items, so they are excluded by their code
    /// name. The last test is also true when there is no preview.
    /// </summary>
    public bool CanPhotoPreview(PartsSet partsSet) =>
        partsSet.CategoryEnum is Hair or Wig or Shoes or AccessoryHat or AccessoryGlasses or AccessoryBody or AccessoryEars or AccessoryArms
        && !IsNail(partsSet)
        && _preview?.Item != partsSet;

    public Task TransitionPreviewIfNeeded(PartsSet partsSet, CancellationToken cancellationToken)
    {
        var (position, angles) = ClosetIconCameras.DefaultFor(partsSet);
        return TransitionPreviewIfNeededWithCustomCameraAngle(
            partsSet,
            position,
            Rotations.FromAngles(angles.X, angles.Y, angles.Z),
            cancellationToken
        );
    }

    /// <summary>Shows the item in place of the stage, until its icons are taken. The camera's pose is relative to the stage.</summary>
    public async Task TransitionPreviewIfNeededWithCustomCameraAngle(
        PartsSet partsSet,
        Vector3 cameraPos,
        Quaternion cameraRot,
        CancellationToken cancellationToken
    )
    {
        // Also returns for the item already in the preview, which keeps the pose that the user
        // gave the camera; the pose passed in is then ignored.
        if (!CanPhotoPreview(partsSet))
            return;
        // Dressing comes before EndPreview, so if it fails or is cancelled, the earlier preview
        // stays.
        var character = await DressAsync(partsSet, GetAllSelectColor(partsSet)[0], cancellationToken);
        EndPreview();
        // The camera is a child of the character's stage. EndPreview therefore only has to dispose
        // of the character, which destroys the stage.
        var camera = new SceneObject("ClosetIconPreviewCamera", character.Stage)
        {
            LocalPosition = cameraPos,
            LocalRotation = cameraRot,
        }.Add<Camera>();
        // A higher depth than the stage's camera, so that this one draws over it.
        camera.Depth = 50;
        camera.Clear = CameraClear.Color;
        camera.Background = Color.White;
        camera.FieldOfView = IconModel.PlacedFieldOfView;
        camera.Near = 0.03f;
        camera.Far = 10;
        // Added after the pose is set, because the mover's OnStart records the pose to which P
        // returns.
        camera.Owner.Add<ClosetIconPhotoPreviewCameraMover>();
        _preview = (partsSet, character, camera.Owner);
    }

    /// <summary>Places the earrings of the preview and of all later icons.</summary>
    public void TransformPiercingIfNeeded(float space, float angle, float scale)
    {
        // Stored even without a preview, for the characters dressed later.
        _piercing = (space, angle, scale);
        if (_preview is { Item.CategoryEnum: AccessoryEars, Character: var character })
            character.TransformPiercing(space, angle, scale);
    }

    /// <summary>Makes the icons of an item, and ends a preview.</summary>
    /// <returns>The icons by colour id, which belong to the caller; null for an item that cannot have any.</returns>
    public async Task<SortedDictionary<string, List<ImageTexture>>?> TakeClosetIconAsync(
        PartsSet partsSet,
        IReadOnlyList<SelectColor> colors,
        CancellationToken cancellationToken
    )
    {
        (Vector3, Quaternion)? from = _preview is { } preview && preview.Item == partsSet ? (preview.Camera.Position, preview.Camera.Rotation) : null;
        // Destroys the camera, so its pose had to be read first. That pose is in world space and
        // still fits the new characters, which stand at the same StudioPosition.
        EndPreview();
        if (!CanUseClosetIconPhoto(partsSet))
            return null;
        var icons = new Dictionary<string, List<ClosetIconImage>>();
        // One colour at a time, since the characters share one spot. Two colours with the same
        // TextureName would make Add throw.
        foreach (var color in colors)
            icons.Add(color.TextureName, await CreateClosetIconByColorAsync(partsSet, color, from, cancellationToken));
        // Textures are made only once each colour has succeeded, so a cancelled run leaves none
        // without an owner.
        return new(icons.ToDictionary(static entry => entry.Key, static entry => entry.Value.ConvertAll(static icon => icon.ToTexture())));
    }

    private static bool IsNail(PartsSet partsSet) => partsSet.CodeName.StartsWith(AssetIdPrefix.Nail, StringComparison.Ordinal);

    private void EndPreview()
    {
        _preview?.Character.Dispose();
        _preview = null;
    }

    private async Task<ClosetIconCharacter> DressAsync(PartsSet partsSet, SelectColor color, CancellationToken cancel)
    {
        var character = await ClosetIconCharacter.CreateAsync(characterFactory, partsMasterService, partsSet, color, StudioPosition, cancel);
        // Replaces the default placement from CreateAsync. Positions are worked out from the head
        // each time, so repeated calls do not add up.
        if (partsSet.CategoryEnum == AccessoryEars)
            character.TransformPiercing(_piercing.Space, _piercing.Angle, _piercing.Scale);
        return character;
    }

    private async Task<List<ClosetIconImage>> CreateClosetIconByColorAsync(
        PartsSet partsSet,
        SelectColor color,
        (Vector3, Quaternion)? from,
        CancellationToken cancel
    )
    {
        var ratio = GetThumbnailScaleRatio(partsSet);
        if (partsSet.CategoryEnum is Background or Floor or ColorContact or DecalTattoo)
            return [await textureIcons.CreateAsync(partsSet, color.TextureName, ratio, cancel)];

        await App.Frame.Next(cancel); // the last character is destroyed at the end of its frame
        // Disposed of when this method ends, after the photographs and before the next colour.
        using var character = await DressAsync(partsSet, color, cancel);
        var model = character.Model;
        // A cheek decal gets three icons, in this order: no eyes or nose, eyes only, nose only.
        // The one with eyes has to be photographed before HideEyes, as nothing here shows them
        // again. Moles and beards get just the first.
        if (partsSet.CategoryEnum is DecalCheek or DecalMole or Beard)
        {
            character.ShowNose(false);
            List<ClosetIconImage> others = partsSet.CategoryEnum == DecalCheek ? [model.Photograph(ratio)] : [];
            model.HideEyes();
            var plain = model.Photograph(ratio);
            if (partsSet.CategoryEnum == DecalCheek)
            {
                character.ShowNose(true);
                others.Add(model.Photograph(ratio));
            }
            var mask = ClosetIconImage.Of(App.Assets.Load<ImageTexture>(DecalCheekMaskPath)!);
            return [.. others.Prepend(plain).Select(face => face.ApplyMask(mask, 1))];
        }
        var icon = model.Photograph(ratio, from);
        // Earrings get the grey outline, nails the same one with an alpha of 0.5, and other items
        // none.
        return
        [
            partsSet.CategoryEnum == AccessoryEars ? icon.Outline(OutlineBorderColor)
            : model.IsNail ? icon.Outline(OutlineBorderColor with { A = 0.5f })
            : icon,
        ];
    }
}
