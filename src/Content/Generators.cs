namespace Tesmira.Content;

/// <summary>Everything that makes content. A model, picture or sound needs no line here: it is a file below "content/bundled".</summary>
internal static class Generators
{
    /// <summary>The generators that make something of this one source, except those that photograph it.</summary>
    public static IEnumerable<Generator> ForSource(ProjectFolder project, string source) =>
        FinishedFiles.Takes(source)
            ? [new FinishedFiles(source)]
            : Of(project).Where(generator => !generator.RunsLast && generator.Sources.Any(path => source == path || source.StartsWith(path + "/")));

    public static IReadOnlyList<Generator> Of(ProjectFolder project) =>
        [
            new FinishedFiles(),
            new Backgrounds(),
            new LocalisedTexts(),
            new FontFiles(),
            new IconPictures(project),
            new Shadows(),
            new WindowPictures(),
            new StagePictures(),
            new AvatarShaders(),
            new SkinRamps(),
            new AvatarCatalogue(),
            new AvatarSkeletons(),
            new AvatarMotion(),
            new DevPoses(),
            new FishingMotion(),
            new AvatarImageSets(),
            new AvatarHeads(),
            new AvatarHair(),
            new AvatarClothes(),
            new AvatarHeadwear(),
            new AvatarAccessories(),
            new FacePaints(),
            new ClosetIcons(),
            new GachaPictures(),
            new Portraits(),
            new SampleVrm(),
            new Slideshow(),
            .. Film.All,
            .. BundledFiles.Of(project),
            .. ThingTable.GeneratorsOf(project),
        ];
}
