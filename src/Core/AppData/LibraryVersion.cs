namespace Tesmira.Core;

/// <summary>Which build this is.</summary>
public static class LibraryVersion
{
    public static string Read() => Text("Tesmira/LibraryVersion");

    /// <summary>The commit that was built; "-" when it is not known.</summary>
    public static string ReadCommitHash() => Text("Tesmira/LibraryCommitHash") is { Length: > 0 } hash ? hash : "-";

    /// <summary>Both, as in "1.2.3(abc)".</summary>
    public static string ReadDetailVersion() => $"{Read()}({ReadCommitHash()})";

    private static string Text(string path)
    {
        var text = App.Assets.Load<TextAsset>(path);
        return text == null ? "" : text.Text.Trim();
    }
}
