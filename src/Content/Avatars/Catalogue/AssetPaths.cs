/*
 * Builds the asset paths of avatar parts, their colour and dynamics tables, skeletons, backgrounds
 * and parameters by joining the names it is given, without checking that a file exists.
 */
namespace Tesmira.Content;

/// <summary>Where the program looks for the files of avatars.</summary>
internal static class AssetPaths
{
    public const string Root = "Assets/Tesmira/AssetBundle/";
    public const string Materials = Root + "Materials/Avatar/";
    public const string Textures = Root + "Textures/Avatar/";

    public static string Part(string body, string slot, string part) => $"{Root}Prefabs/Avatar/{body}/{Folder(slot)}/{part}.prefab";

    /// <summary>
    /// Slots that end in Nails share one folder, and a wig's table has an extra suffix: part P of
    /// slot Wig ends in Wig/P_Accessory_Colors.csv.
    /// </summary>
    public static string Colors(string body, string slot, string part) =>
        $"{Root}Colors/Avatar/{body}/{(slot.EndsWith("Nails") ? "Nails" : Folder(slot))}/{part}{(slot == "Wig" ? "_Accessory" : "")}_Colors.csv";

    public static string Dynamics(string body, string slot, string part) => $"{Root}Dynamics/Avatar/{body}/{Folder(slot)}/{part}_Dynamics.csv";

    public static string Skeleton(string body) => $"{Root}Prefabs/Avatar/{body}/Skeleton/{body}_Base_Skeleton.prefab";

    public static string Background(string slot, string part) => $"{Root}Prefabs/Background/{slot}/{part}.prefab";

    public static string Parameter(string body, string kind, string name) => $"{Root}Parameters/Avatar/{body}/{kind}/{name}.asset";

    /// <summary>
    /// ACC_LeftEar and ACC_RightEar both give Accessory, so only the part's name keeps their files
    /// apart.
    /// </summary>
    private static string Folder(string slot) => slot.StartsWith("ACC_") ? "Accessory" : slot;
}
