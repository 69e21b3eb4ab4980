/*
 * Sorts eye assets into irises of the left, the right or either side, by id prefix and a mark in
 * the name.
 */
namespace Tesmira.Avatars;

/// <summary>Recognises the materials and textures of irises by their names.</summary>
public static class IrisUtil
{
    /// <summary>
    /// "_Iris" is also part of "_IrisL" and "_IrisR", so this holds for those too.
    /// </summary>
    public static bool IsIris(string? name) => IsOfEyes(name, "_Iris");

    public static bool IsIrisL(string? name) => IsOfEyes(name, "_IrisL");

    public static bool IsIrisR(string? name) => IsOfEyes(name, "_IrisR");

    private static bool IsOfEyes(string? name, string mark) =>
        AssetIdPrefix.IsStartWithAvatarAssetId(name) && name!.StartsWith(AssetIdPrefix.FaceEyes, StringComparison.Ordinal) && name.Contains(mark);
}
