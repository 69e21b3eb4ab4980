namespace Tesmira.Worlds;

public enum WorldPropType
{
    None,
    Accessory,

    /// <summary>Its holder plays an emote with it.</summary>
    Emote,
}

public enum WorldPropAvatarBodyType
{
    TypeF,
    TypeM,
}

/// <summary>Something that an avatar holds or wears in a world. Its id names its template and its animation.</summary>
public sealed class WorldPropMaster : DataAsset
{
    [Authored]
    public int Id { get; private set; }

    [Authored]
    public string WorldName { get; private set; } = "";

    [Authored]
    public string DebugName { get; private set; } = "";

    [Authored]
    public string DisplayNameJp { get; private set; } = "";

    [Authored]
    public string DisplayNameEn { get; private set; } = "";

    [Authored]
    public WorldPropType PropType { get; private set; }

    [Authored]
    public WorldPropAvatarAccessoryLocator AccessoryLocator { get; private set; }

    [Authored]
    public Sprite Icon { get; private set; }

    /// <summary>For the prop's animator; null leaves it as it is.</summary>
    [Authored]
    public bool? ApplyRootMotion { get; private set; }

    [Authored]
    public WorldPropMasterTransformOption TransformOption { get; private set; } = new();

    [Authored]
    public List<WorldPropMasterBodyTypeOption> BodyTypeOptions { get; private set; } = [];

    [Authored]
    public List<WorldPropMasterChildGroup> ChildGroups { get; private set; } = [];
}

public sealed class WorldPropMasterSet : DataAsset
{
    [Authored]
    public List<WorldPropMaster> WorldPropMasters { get; private set; } = [];
}

/// <summary>A local placement; what is null stays as it is.</summary>
public class WorldPropMasterTransformOption
{
    [Authored]
    public Vector3? Position { get; set; }

    /// <summary>In degrees.</summary>
    [Authored]
    public Vector3? Rotation { get; set; }

    [Authored]
    public Vector3? Scale { get; set; }

    public void ApplyTo(SceneObject target)
    {
        target.LocalPosition = Position ?? target.LocalPosition;
        target.LocalScale = Scale ?? target.LocalScale;
        if (Rotation is { } angles)
            target.LocalAngles = angles;
    }

    /// <summary>Adds to the target's placement instead of replacing it.</summary>
    public void AddTo(SceneObject target, float avatarScale)
    {
        target.LocalPosition += Position * avatarScale ?? Vector3.Zero;
        target.LocalScale += Scale - Vector3.One ?? Vector3.Zero;
        if (Rotation is { } angles)
            target.LocalAngles += angles;
    }
}

public sealed class WorldPropMasterBodyTypeOption
{
    [Authored]
    public WorldPropAvatarBodyType TargetBodyType { get; set; } = WorldPropAvatarBodyType.TypeM;

    /// <summary>The path of the prop's variant for that body type. Only used if the other type has one too.</summary>
    [Authored]
    public string GameObjectPath { get; set; } = "";

    [Authored]
    public WorldPropMasterTransformOption AdjustTransformOption { get; set; } = new();
}

public sealed class WorldPropMasterChildGroup
{
    [Authored]
    public string Path { get; set; } = "";

    [Authored]
    public List<WorldPropMasterChild> Children { get; set; } = [];
}

public sealed class WorldPropMasterChild
{
    /// <summary>The path below that of its group.</summary>
    [Authored]
    public string Path { get; set; } = "";

    [Authored]
    public WorldPropMasterTransformOption TransformOption { get; set; } = new();

    [Authored]
    public bool? ApplyRootMotion { get; set; }
}
