namespace Tesmira.Avatars;

/// <summary>The body types in names of parts and files.</summary>
public static class OriginalUtil
{
    public static string ToInternedString(this Original original) => Enum.GetName(original) ?? $"{(int)original}";

    public static Original Parse(string? originalString, Original defaultValue) =>
        Enum.TryParse<Original>(originalString, out var original) && Enum.IsDefined(original) ? original : defaultValue;

    /// <summary>The body that a part is made for, by its name.</summary>
    public static Original Estimate(string? name) =>
        name == null ? Original.Undefined
        : name.Contains("_F001") ? Original.F001
        : name.Contains("_M001") ? Original.M001
        : Original.Undefined;

    /// <summary>The body on which all these are worn: M001 as soon as one name says so.</summary>
    public static Original EstimateAll(IEnumerable<string> names) =>
        names.Any(name => Estimate(name) == Original.M001) ? Original.M001 : Original.F001;

    public static bool IsContainsOriginal(string? codeName, string? original) =>
        !string.IsNullOrEmpty(codeName)
        && original is not (null or "" or nameof(Original.All) or nameof(Original.Undefined))
        && codeName.Contains("_" + original);

    /// <summary>The name of the same part or file for the other body.</summary>
    public static string ReplaceOriginal(string name) =>
        Estimate(name) switch
        {
            Original.M001 => name.Replace("_M001", "_F001").Replace("/M001", "/F001"),
            Original.F001 => name.Replace("_F001", "_M001").Replace("/F001", "/M001"),
            _ => name,
        };
}
