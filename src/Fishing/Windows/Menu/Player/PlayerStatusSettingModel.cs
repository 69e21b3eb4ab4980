namespace Tesmira.Fishing;

public enum PlayerStatusType
{
    Str,
    Dex,
    Agi,
    Luc,
}

/// <summary>The status points while the player distributes them. No status goes below what the server has stored, or above the limit.</summary>
public sealed class PlayerStatusSettingModel
{
    private readonly PlayerStatusEntity _loaded;
    private readonly int[] _storedPoints;
    private readonly int[] _points;

    /// <summary>The higher, the later a point was changed. The loaded attribute counts as changed last.</summary>
    private readonly int[] _changeOrder;

    public PlayerStatusSettingModel(PlayerStatusEntity status)
    {
        _loaded = status;
        Attribute = status.Attribute;
        _storedPoints = [status.StrPoint, status.DexPoint, status.AgiPoint, status.LucPoint];
        _points = [.. _storedPoints];
        _changeOrder = [.. Enum.GetValues<PlayerStatusType>().Select(type => KeyOf(type) == Attribute ? 1 : 0)];
    }

    /// <summary>After a change, the attribute with the most points; of equal ones, the last changed.</summary>
    public string? Attribute { get; private set; }

    public int UndistributedStatusPoint => _loaded.StatusPoint - _points.Sum();
    public bool IsDirty => !_points.SequenceEqual(_storedPoints);
    public bool CanReset => _loaded.IsEnableStatusReset && _storedPoints.Max() > 1;

    public int this[PlayerStatusType type] => _points[(int)type];

    public bool CanIncrement(PlayerStatusType type) => UndistributedStatusPoint > 0 && this[type] < _loaded.StatusPointMax;

    public bool CanDecrement(PlayerStatusType type) => this[type] > _storedPoints[(int)type];

    public bool Increment(PlayerStatusType type) => CanIncrement(type) && Change(type, 1);

    public bool Decrement(PlayerStatusType type) => CanDecrement(type) && Change(type, -1);

    public PlayerStatusEntity GeneratePlayerStatusEntity() =>
        _loaded with
        {
            StrPoint = _points[0],
            DexPoint = _points[1],
            AgiPoint = _points[2],
            LucPoint = _points[3],
            Attribute = Attribute,
        };

    private static string KeyOf(PlayerStatusType type) => PlayerAttributeUtility.ConvertPlayerAttributeTypeToKey(PlayerAttributeType.Str + (int)type);

    private bool Change(PlayerStatusType type, int by)
    {
        _points[(int)type] += by;
        _changeOrder[(int)type] = _changeOrder.Max() + 1;
        Attribute = KeyOf(Enum.GetValues<PlayerStatusType>().MaxBy(each => (this[each], _changeOrder[(int)each])));
        return true;
    }
}
