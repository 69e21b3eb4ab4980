/*
 * Turns a gift's slot number into a fixed position, in a booth or in a room. Both classes look it
 * up in tables that start at the middle, and a slot outside the table gets the position of slot 0,
 * so gifts overlap there instead of failing. For stands, a cap per mode also decides how many of a
 * group stay active.
 */
namespace Tesmira.Features;

/// <summary>Where hanging scrolls go, behind the avatar.</summary>
public static class GiftGroupKakejikuUtil
{
    public const int Max = 5;
    private const float RoomOffsetZ = 1.5f;

    private static readonly Vector3[] BoothPositions =
    [
        new(0, 1.7f, -0.375f),
        new(0.1f, 1.7f, -0.35f),
        new(-0.1f, 1.7f, -0.35f),
        new(0.2f, 1.7f, -0.325f),
        new(-0.2f, 1.7f, -0.325f),
    ];

    public static Vector3 GetPosition(int slot, bool isRoom) =>
        BoothPositions[slot is >= 0 and < Max ? slot : 0] - Vector3.UnitZ * (isRoom ? RoomOffsetZ : 0);
}

/// <summary>Where stands go: on tiers that rise to the back.</summary>
public static class GiftGroupStandUtil
{
    public const int MaxInBooth = 20;
    /// <summary>
    /// Equals the length of RoomPositions: 15 + 8 in the middle, then 3 distances * 5 tiers * 2
    /// sides = 30. If it were larger, the surplus slots would share slot 0.
    /// </summary>
    public const int MaxInRoom = 53;
    public const float SpawnYOffset = 1;

    /// <summary>
    /// Slot 6 is row 1 with x = 0.15, so y = 0.75 + 0.25 + 0.12 = 1.12 and z = -1 - 0.5 - 0.25 =
    /// -1.75.
    /// </summary>
    private static readonly Vector3[] BoothPositions =
    [
        .. from row in Enumerable.Range(0, 4)
        from x in new[] { 0, 0.15f, -0.15f, 0.3f, -0.3f }
        let isBetween = Math.Abs(x) == 0.15f
        select new Vector3(x, 0.75f + 0.25f * row + (isBetween ? 0.12f : 0), -1 - 0.5f * row - (isBetween ? 0.25f : 0)),
    ];

    /// <summary>The middle of all five tiers first, then pairs further and further out.</summary>
    private static readonly Vector3[] RoomPositions =
    [
        .. from tier in Enumerable.Range(0, 5)
        from x in tier % 2 == 0 ? [0, 0.3f, -0.3f, 0.6f, -0.6f] : new[] { 0.15f, -0.15f, 0.45f, -0.45f }
        select OnTier(tier, x),
        .. from x in new[] { 0.9f, 1.2f, 1.5f }
        from tier in Enumerable.Range(0, 5)
        from side in new[] { 1, -1 }
        select OnTier(tier, side * (x - tier % 2 * 0.15f)),
    ];

    public static int Max(bool isRoom, int masterMaxExists) => Math.Min(isRoom ? MaxInRoom : MaxInBooth, masterMaxExists);

    public static Vector3 GetEndPosition(int slot, bool isRoom)
    {
        var positions = isRoom ? RoomPositions : BoothPositions;
        return positions[slot >= 0 && slot < positions.Length ? slot : 0];
    }

    /// <summary>Shows the newest stands, as many as there are slots.</summary>
    public static void UpdateActives(GiftBoxGroup group, bool isRoomMode)
    {
        var left = Max(isRoomMode, group.Master.MobileMaxExists);
        // Null entries are dropped before counting, so they use up no place.
        foreach (var gift in group.Now.Where(static gift => gift != null).Reverse())
        {
            gift.Owner.Active = left > 0;
            left--;
        }
    }

    private static Vector3 OnTier(int tier, float x) => new(x, 0.5f + 0.18f * tier, -2.25f - 0.25f * tier);
}
