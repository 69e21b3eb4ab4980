namespace Tesmira.Avatars;

// Putting the parts on.
public sealed partial class CharacterView
{
    private static readonly string[] PointsAtBack = [Bone.AccBackWeapon, Bone.AccBackWeapon2];
    private static readonly string[] PointsInHair =
    [
        Bone.AccFrontCenterHairFakeEars,
        Bone.AccFrontCenterHairTemples,
        Bone.AccFrontCenterHairTempleWings,
    ];
    private static readonly string[] PointsAtEyes = [Bone.AccCenterEyeGlasses, Bone.AccCenterEyeMask];

    /// <summary>What is worn in place of the own hat.</summary>
    private readonly List<(SceneObject Piece, HeadwearRank Rank)> _headwear = [];

    public SceneObject? Headwear => _headwear is [.., var seen] ? seen.Piece : null;

    /// <summary>Puts the whole look on, while the character is hidden.</summary>
    internal async Task DressAsync(Original original, LoadedLook look, IReadOnlyList<Part> parts, CancellationToken cancellationToken)
    {
        Original = original;
        _skin = look.Skin;
        _breast = look.Breast;
        _decals = look.Decals;
        _ownTextures = look.OwnTextures;
        _skeleton.MergeAnchorsAndSlots(_anchors, _slots);
        HeelSoleParameter.Setup(Owner, look.HeelSole);
        var hair = HairOf(parts);
        var hasWig = look.Parts.Any(part => part.Part.Slot == Slot.Wig);
        var wardrobe = new SceneObject("Wardrobe") { Active = false };
        try
        {
            foreach (var part in look.Parts.Where(part => !hasWig || part.Part.Slot != Slot.Hair))
            {
                await App.Frame.WaitForBudget(cancellationToken);
                _worn.Add(CreatePart(part, wardrobe));
                ApplyColors(_worn[^1], look, hair);
            }
            foreach (var part in _worn)
                part.View.Attach(this, part.Slot);
        }
        finally
        {
            wardrobe.Destroy();
        }
        _faceShapeChanger = Owner.Add<FaceShapeChanger>();
        _faceShapeChanger.Initialize();
        if (look.Mouth != null)
            FaceMouthParameter.Setup(_faceShapeChanger, look.Mouth);
        _springs = Owner.Add<SpringManager>();
        look.Springs.Build(_springs, GetTransform);
        SpringBone[] skirt = [.. _springs.Bones.Where(static bone => bone.Legs != null)];
        if (skirt.Length > 0)
        {
            _springs.Skirt = (Owner.GetAllBelow<SkinnedRenderer>().First(cloth => cloth.Bones.Contains(skirt[0].Bone)), skirt[0]);
            Owner.Add<SkirtHands>().Initialize(this, skirt);
        }
        if (original == Original.F001)
            Owner.Add<BreastShaker>();
        _bodySizeChanger = Owner.Add<BodySizeChanger>();
        _bodySizeChanger.Initialize();
        UpdateBodyShape(parts);
        HideUnderHeadgear();
        RememberRestPose();
        await App.Frame.WaitForBudget(cancellationToken);
        UpdateFaceDecals(hair);
        await App.Graphics.PrepareAsync(Owner, cancellationToken);
        await App.Frame.WaitForBudget(cancellationToken);
    }

    /// <summary>Makes the part from its template, and gives the character what it brings: bones that swing, points for accessories.</summary>
    private WornPart CreatePart(LoadedPart loaded, SceneObject wardrobe)
    {
        var part = loaded.Template.Create(wardrobe);
        part.Name = loaded.Template.Root.Name;
        AddAttachmentPoints(loaded.Part.Slot, part);
        if (loaded.AdjustTransform != null)
        {
            loaded.AdjustTransform.Init(part);
            loaded.AdjustTransform.Apply(loaded.Part);
        }
        MergeBones(part);
        var view = part.Get<SlotPartView>() ?? throw new InvalidPartException(loaded.Part.Name);
        if (view.Skeleton != null && loaded.Part.Slot != Slot.Headgear)
            view.Skeleton.MergeAnchorsAndSlots(_anchors, _slots);
        return new WornPart(loaded, view, [.. part.GetAllBelow<Renderer>(inactiveToo: true).SelectMany(renderer => renderer.Materials)]);
    }

    /// <summary>Adds the points that only some accessories use, as copies of the usual point at the back, in the hair or at the eyes.</summary>
    private void AddAttachmentPoints(string slot, SceneObject part)
    {
        if (slot == Slot.Rearhead)
            Add(Owner, Bone.AccBack, PointsAtBack);
        if (slot is Slot.Hair or Slot.Headgear or Slot.Wig)
            Add(part, Bone.AccFrontCenterHair, PointsInHair);
        if (slot is Slot.FaceEyes or Slot.Headgear)
            Add(part, Bone.AccCenterEye, PointsAtEyes);

        void Add(SceneObject root, string common, string[] names)
        {
            foreach (var name in names)
                if (root.Find(name) == null && Slot.CloneTransform(root.Find(common), name) is { } point && slot != Slot.Headgear)
                    _anchors[name] = point;
        }
    }

    /// <summary>
    /// A part contains copies of the character's bones, one below the other, with its own bones below them. Moves its own bones to the real ones.
    /// </summary>
    private void MergeBones(SceneObject part)
    {
        foreach (var copy in part.Children.ToArray())
        {
            if (copy.GetAll<Component>().Any() || Owner.Find(copy.Name) is not { } bone)
                continue;
            MergeBones(copy, bone);
            copy.DestroyNow();
        }
    }

    private void MergeBones(SceneObject copy, SceneObject bone)
    {
        foreach (var child in copy.Children.ToArray())
            if (Owner.Find(child.Name) is { } repeated)
                MergeBones(child, repeated);
            else
                child.SetParent(bone, Keep.Local);
    }

    /// <summary>
    /// Shows this alone on the head, until the result is disposed: hats and crowns would poke out of each other. Then what was there before comes back.
    /// </summary>
    public IDisposable WearOnHead(SceneObject piece, HeadwearRank rank)
    {
        var worn = (piece, rank);
        _headwear.Insert(_headwear.Count(other => other.Rank <= rank), worn);
        ShowHeadwear();
        return Disposable.Create(() =>
        {
            _headwear.Remove(worn);
            ShowHeadwear();
        });
    }

    /// <summary>Shows the own hat until the result is disposed, for a photo that leaves out what is worn in its place.</summary>
    public IDisposable WearOwnHat()
    {
        ShowHat(true);
        return Disposable.Create(ShowHeadwear);
    }

    private void ShowHeadwear()
    {
        ShowHat(_headwear.Count == 0);
        // Only what is below it: it would take itself off when it is switched off.
        foreach (var (worn, _) in _headwear.Where(static headwear => headwear.Piece != null))
        foreach (var part in worn.Children)
            part.Active = worn == Headwear;
    }

    private void ShowHat(bool isShown)
    {
        foreach (var hat in _worn.Where(static part => part.Slot == Bone.AccFrontCenterHair && part.View != null))
            hat.View.Owner.Active = isShown;
    }

    /// <summary>Headgear covers hair and ears, and its attachment points replace the body's.</summary>
    private void HideUnderHeadgear()
    {
        if (_worn.FindLast(part => part.Slot == Slot.Headgear)?.View.Owner is not { } headgear)
            return;
        var points = headgear.SelfAndBelow().Select(point => point.Name).Where(IsPoint).ToHashSet();
        foreach (var point in Owner.SelfAndBelow().Where(point => points.Contains(point.Name) && !point.IsBelow(headgear)).ToArray())
        {
            point.Name = point.Name.Replace(Slot.PrefixAcc, Slot.PrefixDcc);
            point.Active = false;
        }
        foreach (var covered in _worn.Where(part => part.Slot is Slot.Hair or Slot.Ears))
            covered.View.Owner.Active = false;
        foreach (var mesh in headgear.GetAllBelow<SkinnedRenderer>(inactiveToo: true))
            if (mesh.RootBone != null)
                mesh.RootBone.LocalRotation = Quaternion.Identity;

        static bool IsPoint(string name) => name.StartsWith(Slot.PrefixAcc, StringComparison.Ordinal);
    }
}
