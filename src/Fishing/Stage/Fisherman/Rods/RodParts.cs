namespace Tesmira.Fishing;

public static class RodValues
{
    public const int DefaultRarity = 1;
    public const string DefaultRodName = "Rod/rod_default_01";
    public const string RodAnchorTopName = "rod_fishing_line_attachlocator";
    public const string RodTrailEffectNameBase = "ef_Fishing_rod_trail_a_lv";

    public static bool HasAuraEffect(int rarity) => rarity is 4 or 5;

    public static bool HasCastTrailEffect(int rarity) => rarity > 2;
}

public static class RodAnimationNames
{
    public const string Idle = "Rod_Idle";
    public const string Battle = "Rod_Battle";
    public const string BattleBoss = "Rod_Battle_Boss";
    public const string WindUp = "Rod_WindUp";
    public const string Pull = "Rod_pull";
    public const string Cast = "Rod_cast";
    public const string Miss = "Rod_miss";
}

/// <summary>Keeps a rod in its player's right hand, even after the player's character has been rebuilt.</summary>
public sealed class RodTransformController : Component
{
    private SceneObject? _pivot;

    public VodoAvatarController Avatars { get; set; } = null!;
    public string TargetPumloId { get; set; } = "";

    /// <summary>Runs after the avatar's pose, which moves the hand, and before the fishing line.</summary>
    protected override int LateOrder => 30;

    protected override void OnLate()
    {
        if (_pivot == null)
            _pivot = Avatars.GenerateRodPivot(TargetPumloId);
        if (_pivot != null)
        {
            Owner.Position = _pivot.Position;
            Owner.Rotation = _pivot.Rotation;
        }
    }
}

/// <summary>Shows the rod in the colour of its player's slot.</summary>
public sealed class RodMaterialChanger : Component
{
    [Authored(Count = 4)]
    private readonly List<SceneObject> _colors = [];

    public void SetPlayerSlotNum(int slot)
    {
        if (_colors.ElementAtOrDefault(slot) is { } chosen)
            _colors.ForEach(rod => rod.Active = rod == chosen);
    }
}
