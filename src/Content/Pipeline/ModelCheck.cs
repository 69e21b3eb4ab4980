using System.Diagnostics;

namespace Tesmira.Content;

/// <summary>
/// Checks model files against the glTF standard, so that they open in every program, not only in ours. The validator is slow to start,
/// so it does that while the models are being made.
/// </summary>
internal sealed class ModelCheck : IDisposable
{
    private const string Script = "tools/npm/check-models.js";

    private readonly Process _node = Process.Start(
        new ProcessStartInfo("node", [Path.Combine(ProjectFolder.Find(AppContext.BaseDirectory)!.Root, Script)])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        }
    )!;

    /// <summary>A message for each model below the folders that breaks the standard, with its folder. Can be called only once.</summary>
    public IReadOnlyList<(string Folder, string Fault)> Faults(IReadOnlyCollection<string> folders)
    {
        var models = folders.SelectMany(folder => Directory.GetFiles(folder, "*.glb", SearchOption.AllDirectories)).ToList();
        if (models.Count == 0)
            return [];
        _node.StandardInput.Write(string.Join('\n', models));
        _node.StandardInput.Close();
        var output = _node.StandardOutput.ReadToEnd();
        _node.WaitForExit();
        if (_node.ExitCode != 0)
            throw new ContentException($"{Script} failed.");
        return
        [
            .. from line in output.Split('\n', StringSplitOptions.RemoveEmptyEntries)
            let parts = line.Split('\t', 2)
            let folder = folders.First(parts[0].StartsWith)
            select (folder, $"{Path.GetRelativePath(folder, parts[0])} is no sound model: {parts[1]}"),
        ];
    }

    public void Dispose()
    {
        // If there was no model to check, the validator is still waiting for input.
        _node.Kill();
        _node.Dispose();
    }
}
