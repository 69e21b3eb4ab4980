using Tesmira.Content;

namespace Tesmira.Workshop;

/// <summary>
/// "bodies FOLDER [WORD …]" photographs avatars as their users will see them, in all the combinations that nobody would try by hand. Words
/// choose the sheets whose names hold one of them.
/// </summary>
internal static class BodySheets
{
    public static int Make(string folder, IReadOnlyList<string> words)
    {
        var project = ProjectFolder.Find(AppContext.BaseDirectory)!;
        var clothes = ClothesSheets.Kinds(project).Where(IsWanted).ToList();
        var stage = StageSheets.Names.Where(IsWanted).ToList();
        var hasStamps = IsWanted(StampSheets.Name);
        var build = new ContentBuild(project, Generators.Of(project));
        // The program on whose stage they stand reads only whole builds.
        var faults = stage.Count > 0 || hasStamps ? build.Run(Console.WriteLine) : build.RunWithoutPhotographs(Console.WriteLine);
        foreach (var fault in faults)
            Console.Error.WriteLine(fault);
        if (faults.Count > 0)
            return 1;
        if (clothes.Count > 0)
        {
            using var studio = new ClothesSheets(project);
            foreach (var kind in clothes)
                studio.Save(kind, folder);
        }
        if (IsWanted(FaceSheet.Name))
            FaceSheet.Save(project, folder);
        if (stage.Count > 0)
            StageSheets.Save(project, stage, folder);
        if (hasStamps)
            StampSheets.Save(project, folder);
        return 0;

        bool IsWanted(string name) => words.Count == 0 || words.Any(word => name.Contains(word, StringComparison.OrdinalIgnoreCase));
    }
}
