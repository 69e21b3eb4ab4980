using Engine;

namespace Tesmira.Content;

/// <summary>An avatar for photographs: a skeleton that wears parts, put together as the program does it.</summary>
internal sealed class Mannequin
{
    private readonly string _body;
    private readonly SceneObject _skeleton;
    private readonly List<SkinnedRenderer> _skinned = [];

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
    }

    /// <summary>Sets a blend shape on every part that has it, 0 to 100.</summary>
    public void Shape(string name, float weight)
    {
        foreach (var renderer in _skinned)
            renderer.SetBlendShape(name, weight);
    }

    public void SetSkin(Texture ramp)
    {
        foreach (var renderer in _skeleton.GetAllBelow<Renderer>(inactiveToo: true))
        foreach (var material in renderer.Materials)
            if (material.Has("_GradationMap1"))
                material.Set("_GradationMap1", ramp);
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
