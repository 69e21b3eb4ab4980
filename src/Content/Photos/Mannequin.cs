using Engine;

namespace Tesmira.Content;

/// <summary>An avatar for photographs: a skeleton that wears parts, put together as the program does it.</summary>
internal sealed class Mannequin
{
    private readonly string _body;
    private readonly SceneObject _skeleton;
    private readonly List<SkinnedRenderer> _skinned = [];
    private readonly Dictionary<string, SceneObject> _worn = [];

    public Mannequin(string body)
    {
        _body = body;
        _skeleton = Load(AssetPaths.Skeleton(body)).Create();
    }

    public int Triangles { get; private set; }

    /// <summary>Puts a part on and gives the values to all of its materials that know them.</summary>
    public void Wear(string part, string slot, IReadOnlyDictionary<string, Color> colors)
    {
        var worn = Load(AssetPaths.Part(_body, slot, part)).Create();
        worn.Active = false;
        var names = worn.GetAllBelow<SkinnedRenderer>(inactiveToo: true)
            .ToDictionary(renderer => renderer, renderer => renderer.Bones.Select(bone => bone!.Name).ToList());
        TakeOwnBones(worn);
        foreach (var (renderer, bones) in names)
        {
            renderer.Bones = [.. bones.Select(_skeleton.Find)];
            renderer.RootBone = _skeleton.Find("Root");
            _skinned.Add(renderer);
            Triangles += renderer.Mesh!.Parts.Sum(corners => corners.Length / 3);
        }
        foreach (var renderer in worn.GetAllBelow<Renderer>(inactiveToo: true))
        foreach (var material in renderer.Materials)
        foreach (var (property, color) in colors)
            if (material.Has(property))
                material.Set(property, color);
        worn.SetParent(slot.StartsWith("ACC_") ? Locator(slot) : _skeleton, Keep.Local);
        worn.Active = true;
        _worn[slot] = worn;
    }

    /// <summary>Sets a blend shape on every part that has it, 0 to 100.</summary>
    public void Shape(string name, float weight)
    {
        foreach (var renderer in _skinned)
            renderer.SetBlendShape(name, weight);
    }

    /// <summary>Hides all other slots, and the skin of those that stay unless it is wanted.</summary>
    public void ShowOnly(IReadOnlyList<string> slots, bool withSkin)
    {
        foreach (var (slot, worn) in _worn)
            worn.Active = slots.Contains(slot);
        if (withSkin)
            return;
        foreach (var renderer in _skinned)
        {
            var mesh = renderer.Mesh!.Copy();
            foreach (var (part, material) in renderer.SharedMaterials.Index())
                if (material.Name.Contains("Skin"))
                    mesh.Parts[part] = [];
            mesh.Apply();
            renderer.Mesh = mesh;
        }
    }

    /// <summary>The middle of everything that can be seen, and how high a picture of it must be.</summary>
    public (Vector3 Target, float Height) Frame()
    {
        var bounds = _worn.Values.Where(worn => worn.Active).Select(Bounds.Of).Aggregate((all, next) => all.With(next));
        return (bounds.Center, bounds.Size.Length() * 1.05f);
    }

    public void SetSkin(Texture ramp)
    {
        foreach (var renderer in _skeleton.GetAllBelow<Renderer>(inactiveToo: true))
        foreach (var material in renderer.Materials)
            if (material.Has("_GradationMap1"))
                material.Set("_GradationMap1", ramp);
    }

    /// <summary>Lets the upper body play a motion, as an emote does.</summary>
    public void Play(string motion)
    {
        var animator = _skeleton.GetBelow<Animator>()!;
        var controller = new AnimatorOverride(animator.Controller!);
        controller.SetClip("UpperBodyGesture", App.Assets.Load<AnimationClip>(AvatarMotion.ClipOf(motion, _body)));
        animator.Controller = controller;
        animator.SetWeight(animator.LayerIndex("UpperBody"), 1);
        animator.Play("Gesture", animator.LayerIndex("UpperBody"));
        animator.Set("UpperBody", 1);
    }

    /// <summary>Stands still from now on, in its pose or upright with spread arms.</summary>
    public void Hold(bool upright)
    {
        var animator = _skeleton.GetBelow<Animator>()!;
        if (!upright)
            animator.Update(0);
        animator.Enabled = false;
    }

    public SceneObject Bone(string name) => _skeleton.Find(name)!;

    public void Leave() => _skeleton.DestroyNow();

    private static ObjectTemplate Load(string path) => App.Assets.Load<ObjectTemplate>(path) ?? throw new ContentException($"{path} cannot be read.");

    /// <summary>Accessories of one place may ask for a locator that is named after it.</summary>
    private SceneObject Locator(string slot) => _skeleton.Find(slot) ?? _skeleton.Find(slot[..slot.LastIndexOf('_')])!;

    private void TakeOwnBones(SceneObject worn)
    {
        foreach (var bone in worn.Children.ToArray())
        {
            if (bone.GetAll<Component>().Any() || _skeleton.Find(bone.Name) is not { } home)
                continue;
            foreach (var own in bone.Children.ToArray())
                if (_skeleton.Find(own.Name) == null)
                    own.SetParent(home, Keep.Local);
            bone.DestroyNow();
        }
    }
}
