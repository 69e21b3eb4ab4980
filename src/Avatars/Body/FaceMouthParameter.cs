namespace Tesmira.Avatars;

/// <summary>A mouth: the mesh that shows it, the shapes that form it, and how far it moves.</summary>
public sealed class FaceMouthParameter : DataAsset
{
    /// <summary>The name of the part that contains the mesh, which several mouths share.</summary>
    [Authored]
    public string FaceMouthMeshName { get; private set; } = "";

    /// <summary>The lipstick that belongs to the mouth, or an empty text.</summary>
    [Authored]
    public string LipStickParamName { get; private set; } = "";

    [Authored]
    public List<BlendShapeSetting> Settings { get; private set; } = [];

    [Authored]
    public float JawOpenLimit { get; private set; } = 100;

    [Authored]
    public float MouthSmileLeftLimit { get; private set; } = 100;

    [Authored]
    public float MouthSmileRightLimit { get; private set; } = 100;

    [Authored]
    public float MouthFunnelLimit { get; private set; } = 100;

    public static void Setup(FaceShapeChanger shapeChanger, FaceMouthParameter parameter)
    {
        var shapes = new Dictionary<string, float>();
        foreach (var setting in parameter.Settings)
            shapes[setting.BlendShapeName] = setting.Value;
        shapeChanger.SetFaceMouthParameter(
            shapes,
            parameter.JawOpenLimit,
            parameter.MouthSmileLeftLimit,
            parameter.MouthSmileRightLimit,
            parameter.MouthFunnelLimit
        );
    }
}

/// <summary>The weight of a shape, 0 to 100.</summary>
public sealed class BlendShapeSetting
{
    [Authored]
    public string BlendShapeName { get; private set; } = "";

    [Authored]
    public float Value { get; private set; }
}
