/*
 * Composes the blend shape names, part name and dot first, that HeadParts gives to its parts and
 * MouthMaker uses as keys.
 */
namespace Tesmira.Content;

/// <summary>The blend shapes of a face, in the order that poses rely on.</summary>
internal static class FaceShapes
{
    public const string JawOpen = "FaceMouth.jawOpen";
    /// <summary>
    /// Skin and lips both move by this much, so they stay together as the jaw opens.
    /// </summary>
    public const float JawDrop = .0075f;

    /// <summary>
    /// The side changes fastest: eyeWide_R, eyeWide_L, eyeBlink_R and so on, 14 names.
    /// </summary>
    public static readonly string[] Eyes =
    [
        .. from move in (string[])["eyeWide", "eyeBlink", "eyeLookOut", "eyeLookIn", "eyeLookUp", "eyeLookDown", "eyeSmile"]
        from side in (string[])["_R", "_L"]
        select "FaceEyes." + move + side,
    ];

    public static readonly string[] Mouth =
    [
        .. "mouthSmile_L mouthSmile_R jawOpen mouthFunnel mouthClose chinContraction chinExpansion form_smile form_cat form_small form_fang form_flat"
            .Split(' ')
            .Select(name => "FaceMouth." + name),
    ];

    public static readonly string[] Brows = ["Eyebrows.EyebrowsUpper_L", "Eyebrows.EyebrowsUpper_R"];
}
