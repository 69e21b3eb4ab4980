using static Tesmira.Avatars.PartsSetCategory;

namespace Tesmira.Avatars;

/// <summary>
/// A character that shows one item for its icon: alone where it can stand alone, else on a head or a hand. The content build and the item
/// creator both take their icons here. The character can't be used for anything else afterwards.
/// </summary>
/// <param name="code">The start of the item's name, such as "To0004".</param>
public sealed class IconModel(ICharacterView character, string code, PartsSetCategory category, IReadOnlyList<string> slots) : IDisposable
{
    /// <summary>The field of view of a camera whose position the caller sets, in degrees.</summary>
    public const float PlacedFieldOfView = 30;

    private const float LensHeight = 36 / 50f; // a 50 mm lens: faces keep their shape
    private const int PhotoSize = 768;
    private const float CropRadius = 28;

    private static readonly View Face = new(new(0, .042f, .10f), .170f, 0);

    /// <summary>The back of the left hand, where the nails are.</summary>
    private static readonly View Hand = new(default, .11f, 90, Rise: -60, From: "LeftHandMiddle2");

    /// <summary>How an item is photographed: by its code, else by its category.</summary>
    private static readonly Dictionary<string, View> Views = new()
    {
        ["Wig"] = new(default, 0, -38),
        ["ColorContact"] = new(new(0, .078f, .10f), .160f, 0),
        ["DecalCheek"] = Face,
        ["DecalMole"] = Face,
        ["DecalTattoo"] = Face,
        ["Beard"] = Face,
        ["AccessoryEars"] = new(new(.110f, .035f, 0), .120f, -42),
        ["AccessoryBody"] = new(default, 0, 160),
        ["AA0001"] = new(default, 0, 70),
        ["Ea0003"] = new(new(.125f, .075f, 0), .140f, -32),
        ["Bo0006"] = new(new(0, -.60f, 0), .54f, -18),
        ["SC0003"] = new(new(0, -.44f, 0), .90f, -18),
        ["Eyes"] = new(new(0, .078f, .10f), .160f, 0),
        ["Eyebrows"] = new(new(0, .098f, .10f), .160f, 0),
        ["FaceMouth"] = new(new(0, .012f, .09f), .090f, 0),
        ["Ears"] = new(new(.110f, .067f, 0), .120f, -62),
        // Trousers end above the socks.
        ["Bo0001"] = new(new(0, -.58f, 0), .50f, -18, Stance: 14),
        ["Bo0002"] = new(new(0, -.525f, 0), .42f, -18),
        ["Bo0003"] = new(new(0, -.755f, 0), .85f, -18, Stance: 14),
        ["Bo0004"] = new(new(0, -.755f, 0), .85f, -18, Stance: 14),
        ["Bo0005"] = new(new(0, -.62f, 0), .58f, -18, Stance: 14),
        ["Bo0007"] = new(new(0, -.70f, 0), .74f, -18, Stance: 14),
        ["SC0001"] = new(new(0, -.395f, 0), .82f, -18),
    };

    private static readonly string[] HeadSlots = [Slot.Rearhead, "Ears", Slot.FaceEyes, Slot.Eyebrows, Slot.FaceMouth];
    private static readonly string[] HandSlots = ["LeftArm", "LeftHand"];

    private readonly List<EngineObject> _ownedAssets = [];
    private bool _isCutOut;
    private View _view = Views.GetValueOrDefault(code) ?? Views.GetValueOrDefault($"{category}") ?? new View(default, 0, -18);

    public bool IsNail => slots.Contains("LeftNails");

    /// <summary>The visible parts.</summary>
    public IEnumerable<SceneObject> Parts => character.Transform.GetAllBelow<SlotPartView>().Select(static part => part.Owner);

    /// <summary>The bounds of all visible parts.</summary>
    public Bounds Bounds => Parts.Select(Bounds.Of).Aggregate(static (all, next) => all.With(next));

    private bool IsOnFace =>
        category is Eyes or Eyebrows or FaceMouth or Ears or ColorContact or DecalCheek or DecalMole or DecalTattoo or Beard or AccessoryEars;

    /// <summary>Hides all but the item and what it needs, and holds the character still.</summary>
    /// <param name="isAlone">Hides even the head, and places the camera straight in front of the item.</param>
    public void Isolate(bool isAlone = false)
    {
        if (IsNail)
        {
            _view = Hand;
            slots = ["LeftNails"];
        }
        else if (isAlone)
            _view = new View(default, 0, 0, Rise: 0);
        var hasHead = !isAlone && (IsOnFace || category is Hair or Wig);
        var bodySlots =
            IsNail ? HandSlots
            : hasHead ? HeadSlots
            : [];
        foreach (var part in Parts.ToArray())
            part.Active = IsIn(slots, part) || IsIn(bodySlots, part);
        if (!hasHead && !IsNail)
            HideMaterials("Skin");
        if (!IsOnFace && !IsNail)
            character.Animator.Update(0);
        character.Animator.Enabled = false;
        TurnOut(Bone.LeftUpLeg, -_view.Stance);
        TurnOut(Bone.RightUpLeg, _view.Stance);
    }

    /// <summary>Makes the head or hand invisible, although it still covers what lies behind it.</summary>
    public void CutOut()
    {
        _isCutOut = true;
        var hole = new Material(App.Assets.Load<Shader>("Tesmira/Shaders/Hole")!);
        _ownedAssets.Add(hole);
        foreach (var renderer in Parts.Where(part => !IsIn(slots, part)).SelectMany(static part => part.GetAllBelow<Renderer>()))
            renderer.SharedMaterials = [.. renderer.SharedMaterials.Select(_ => hole)];
    }

    public void CloseEyes()
    {
        foreach (var renderer in character.Transform.GetAllBelow<SkinnedRenderer>())
        {
            renderer.SetBlendShape("FaceEyes.eyeBlink_L", 100);
            renderer.SetBlendShape("FaceEyes.eyeBlink_R", 100);
        }
    }

    /// <summary>Closes the eyes and hides lashes and brows, which leaves plain skin.</summary>
    public void HideEyes()
    {
        CloseEyes();
        HideMaterials("Lash");
        HideMaterials("Brow");
    }

    /// <param name="scaleRatio">How much of the icon the item may fill.</param>
    /// <param name="from">The camera's position and rotation; if null, they are chosen for the item.</param>
    /// <exception cref="InvalidDataException">Nothing of the item is visible.</exception>
    public ClosetIconImage Photograph(float scaleRatio, (Vector3 Position, Quaternion Rotation)? from = null)
    {
        var camera = new SceneObject("IconCamera").Add<Camera>();
        camera.Enabled = false;
        camera.Clear = CameraClear.Color;
        camera.Background = Color.Clear;
        camera.Near = .03f;
        camera.Far = 10;
        if (from is var (position, rotation))
        {
            camera.Owner.Position = position;
            camera.Owner.Rotation = rotation;
            camera.FieldOfView = PlacedFieldOfView;
        }
        else
            Aim(camera);
        var target = RenderTarget.Borrow(PhotoSize, PhotoSize, depthBits: 24);
        var photo = new ImageTexture(PhotoSize, PhotoSize);
        App.Graphics.Draw(camera, target);
        photo.ReadFrom(target, new Rect(0, 0, PhotoSize, PhotoSize));
        var image = ClosetIconImage.Of(photo);
        target.Return();
        photo.DestroyNow();
        camera.Owner.DestroyNow();
        return image.TrimAndResize(scaleRatio, _view.Height > 0 && !_isCutOut ? CropRadius : 0);
    }

    public void Dispose() => _ownedAssets.ForEach(static asset => asset.Destroy());

    private static bool IsIn(IEnumerable<string> slots, SceneObject part) =>
        slots.Any(slot => part.Name.EndsWith("_" + slot, StringComparison.Ordinal));

    private void Aim(Camera camera)
    {
        var facing = character.Transform.Rotation;
        var (target, height) =
            _view.Height > 0
                ? (character.GetTransform(_view.From)!.Position + Vector3.Transform(_view.Offset, facing), _view.Height)
                : (Bounds.Center, Bounds.Size.Length() * 1.05f);
        var cameraRotation = facing * Rotations.FromAngles(-(_view.Rise ?? (IsOnFace ? 0 : 6)), -_view.Turn, 0);
        camera.FieldOfView = float.RadiansToDegrees(2 * MathF.Atan(LensHeight / 2));
        camera.Owner.Position = target + Vector3.Transform(Vector3.UnitZ, cameraRotation) * (height / LensHeight);
        camera.Owner.LookAt(target);
    }

    private void TurnOut(string leg, float degrees)
    {
        var bone = character.GetTransform(leg)!;
        bone.Rotation = Quaternion.CreateFromAxisAngle(character.Transform.Forward, float.DegreesToRadians(degrees)) * bone.Rotation;
    }

    private void HideMaterials(string word)
    {
        foreach (var renderer in character.Transform.GetAllBelow<SkinnedRenderer>())
        {
            var mesh = renderer.Mesh!.Copy();
            foreach (var (part, material) in renderer.SharedMaterials.Index())
                if (material.Name.Contains(word))
                    mesh.Parts[part] = [];
            mesh.Apply();
            renderer.Mesh = mesh;
            _ownedAssets.Add(mesh);
        }
    }

    /// <param name="Offset">From the bone to the point at which the camera looks.</param>
    /// <param name="Height">The height of the visible area, in metres; 0 frames the whole item.</param>
    /// <param name="Turn">How far the camera is turned around the item, in degrees.</param>
    /// <param name="Stance">How far each leg is turned out, in degrees. With closed legs, shorts would look like a skirt.</param>
    private sealed record View(Vector3 Offset, float Height, float Turn, float? Rise = null, string From = "Head", float Stance = 0);
}
