/*
 * Lists the content files and pairs each with the generator that its name asks for, with one
 * palette and one photo studio shared by those that need them. The order of the cases matters:
 * models and photos also end in ".xml" and would otherwise be copied as they are.
 */
namespace Tesmira.Content;

/// <summary>Chooses the generator for each file below "content/bundled", by the file's extension.</summary>
internal static class BundledFiles
{
    private const string Atlas = ".atlas";

    public static IEnumerable<Generator> Of(ProjectFolder project)
    {
        var palette = new Palette(project);
        var studio = new ThingStudio(project);
        // "UI/Icons.atlas/home.svg" is cut to "UI/Icons.atlas", and Distinct leaves one generator
        // for the folder. The query is lazy, so each enumeration creates new generators.
        return project
            .FilesIn(BundledFile.Folder)
            .Where(file => !file.EndsWith(".part.glsl"))
            .Select(file => file.IndexOf(Atlas + "/") is >= 0 and var at ? file[..(at + Atlas.Length)] : file)
            .Distinct()
            .Select<string, Generator>(source =>
                source switch
                {
                    _ when source.EndsWith(Atlas) => new AtlasFile(project, source, palette),
                    _ when source.EndsWith(ModelName.Extension) => new ModelSource(project, source, palette),
                    _ when source.EndsWith(PhotoFile.Extension) => new PhotoFile(project, new(Xml.Read(project, source)), palette, studio),
                    _ when source.EndsWith(".svg") => new SvgFile(project, source, palette),
                    _ when source.EndsWith(".score") => new ScoreFile(source),
                    _ when source.EndsWith(".glsl") => new ShaderFile(project, source),
                    _ => new CopiedFile(source),
                }
            );
    }
}
