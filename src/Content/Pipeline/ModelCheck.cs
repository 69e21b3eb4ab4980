using System.Diagnostics;

namespace Tesmira.Content;

/// <summary>Holds model files against the standard, so that they open in every program and not in ours alone.</summary>
internal static class ModelCheck
{
    private const string Script = "tools/npm/check-models.js";

    /// <summary>A message for each model below the folder that breaks the standard.</summary>
    public static IReadOnlyList<string> Faults(ProjectFolder project, string folder)
    {
        var models = Directory.GetFiles(folder, "*.glb", SearchOption.AllDirectories).Order(StringComparer.Ordinal).ToList();
        if (models.Count == 0)
            return [];
        var start = new ProcessStartInfo("node", Path.Combine(project.Root, Script)) { RedirectStandardInput = true, RedirectStandardOutput = true };
        using var node = Process.Start(start)!;
        node.StandardInput.Write(string.Join('\n', models));
        node.StandardInput.Close();
        var told = node.StandardOutput.ReadToEnd();
        node.WaitForExit();
        if (node.ExitCode != 0)
            throw new ContentException($"{Script} failed.");
        return
        [
            .. told.Split('\n', StringSplitOptions.RemoveEmptyEntries)
                .Select(line => line.Split('\t', 2))
                .Select(parts => $"{Path.GetRelativePath(folder, parts[0])} is no sound model: {parts[1]}"),
        ];
    }
}
