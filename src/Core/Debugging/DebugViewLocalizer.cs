using System.Globalization;
using System.Runtime.CompilerServices;

namespace Tesmira.Core;

/// <summary>The texts of the developers' tools, which exist in Japanese and English.</summary>
public static class DebugViewLocalizer
{
    private const string DefaultLocalizeResourceRootPath = "Tesmira/DebugViewLocalize/";

    private static readonly AppLocal<StrongBox<LocalizeStringMaster>> Table = new(static () => new(LocalizeStringMaster.Empty));

    /// <summary>False, and the texts stay as they were, when the table cannot be read.</summary>
    public static bool Setup(string? language)
    {
        var table = LocalizeStringMaster.Load($"{DefaultLocalizeResourceRootPath}{(language is null or "" or "ja" ? "ja" : "en")}/string");
        Table.Value.Value = table ?? Table.Value.Value!;
        return table is not null;
    }

    /// <summary>Empty for an unknown key.</summary>
    public static string GetString(string key) => Table.Value.Value!.Find(key) ?? "";

    public static string GetString(string key, params object?[] values) => string.Format(CultureInfo.InvariantCulture, GetString(key), values);
}
