using System.Diagnostics;

namespace Tesmira.Content;

/// <summary>Holds model files against the standard, so that they open in every program and not in ours alone.</summary>
internal static class ModelCheck
{
    private const string Script = "tools/npm/check-models.js";

    /// <summary>A message for each model below the folders that breaks the standard, with its folder.</summary>
    public static IReadOnlyList<(string Folder, string Fault)> Faults(ProjectFolder project, IReadOnlyCollection<string> folders)
    {
        var models = folders.SelectMany(folder => Directory.GetFiles(folder, "*.glb", SearchOption.AllDirectories)).ToList();
        if (models.Count == 0)
            return [];
        var start = new ProcessStartInfo("node", Path.Combine(ProjectFolder.Find(AppContext.BaseDirectory)?.Root ?? project.Root, Script))
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        };
        using var node = Process.Start(start)!;
        node.StandardInput.Write(string.Join('\n', models));
        node.StandardInput.Close();
        var told = node.StandardOutput.ReadToEnd();
        node.WaitForExit();
        if (node.ExitCode != 0)
            throw new ContentException($"{Script} failed.");
        return
        [
            .. from line in told.Split('\n', StringSplitOptions.RemoveEmptyEntries)
            let parts = line.Split('\t', 2)
            let folder = folders.First(parts[0].StartsWith)
            select (folder, $"{Path.GetRelativePath(folder, parts[0])} is no sound model: {parts[1]}"),
        ];
    }
}
