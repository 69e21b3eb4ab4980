/*
 * Keeps, for each user, the last camera view, avatar position and seat of their room as texts in
 * the preferences. The first two are written and read as JSON through RoomJson, the seat as plain
 * text. All of them pass through Load and Store of RoomPreferences, which join a key prefix and
 * the user's id. Loading doesn't look at IsValid, so a caller has to check it before using a view
 * or position.
 */
namespace Tesmira.Features;

/// <summary>Where the camera looked from when the user left their room.</summary>
public sealed record RoomCameraSaveParameter(float Radius, Vector3 LookAtOffset, Vector2 Angle)
{
    /// <summary>
    /// Values that are missing from the JSON are read as zero, and this rejects them. A radius of 2
    /// with both offset and angle at zero is invalid too.
    /// </summary>
    public bool IsValid =>
        Radius > 0 && (LookAtOffset.LengthSquared() >= RoomPreferences.NearZero || Angle.LengthSquared() >= RoomPreferences.NearZero);

    /// <summary>
    /// Null both when nothing is stored and when the JSON is broken.
    /// </summary>
    public static RoomCameraSaveParameter? LoadFromPreference(string pumloId, Preference preference) =>
        RoomJson.Read<RoomCameraSaveParameter>(preference.Load(PreferenceKey.RoomCameraPositionPrefix, pumloId) ?? "");

    public void SaveToPreference(string pumloId, Preference preference) =>
        preference.Store(PreferenceKey.RoomCameraPositionPrefix, pumloId, RoomJson.Write(this));
}

/// <summary>Where the avatar stood.</summary>
public sealed record RoomMyAvatarPositionSaveParameter(Vector3 LocalPosition, Quaternion LocalRotation)
{
    /// <summary>
    /// An avatar at the origin is still valid if it has a real rotation, as a unit quaternion has a
    /// squared length of 1.
    /// </summary>
    public bool IsValid => LocalPosition.LengthSquared() >= RoomPreferences.NearZero || LocalRotation.LengthSquared() >= RoomPreferences.NearZero;

    public static RoomMyAvatarPositionSaveParameter? LoadFromPreference(string pumloId, Preference preference) =>
        RoomJson.Read<RoomMyAvatarPositionSaveParameter>(preference.Load(PreferenceKey.RoomMyAvatarPositionPrefix, pumloId) ?? "");

    public void SaveToPreference(string pumloId, Preference preference) =>
        preference.Store(PreferenceKey.RoomMyAvatarPositionPrefix, pumloId, RoomJson.Write(this));
}

/// <summary>The seat that the avatar sat on; empty for none.</summary>
public sealed record RoomRidableItemSyncHintSaveParameter(string RidableItemSyncHint)
{
    /// <summary>
    /// Null means that nothing was stored, an empty text that the avatar had no seat.
    /// </summary>
    public static string? LoadFromPreference(string pumloId, Preference preference) =>
        preference.Load(PreferenceKey.RoomRidableItemSyncHint, pumloId);

    public void SaveToPreference(string pumloId, Preference preference) =>
        preference.Store(PreferenceKey.RoomRidableItemSyncHint, pumloId, RidableItemSyncHint);
}

/// <summary>Texts that are kept for each user. Without a user nothing is read or written.</summary>
public static class RoomPreferences
{
    /// <summary>
    /// Compared with squared lengths, so it stands for a length of 0.00001.
    /// </summary>
    internal const float NearZero = 1e-10f;

    public static string? Load(this Preference preference, string prefix, string? pumloId) =>
        !string.IsNullOrEmpty(pumloId) && preference.HasKey(prefix + pumloId) ? preference.GetString(prefix + pumloId) : null;

    public static void Store(this Preference preference, string prefix, string? pumloId, string text)
    {
        if (string.IsNullOrEmpty(pumloId))
            return;
        preference.SetString(prefix + pumloId, text);
        preference.SyncSave();
    }
}
