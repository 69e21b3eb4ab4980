namespace Tesmira.Content;

/// <summary>Everything that makes content. A new kind of content is one class and one line here.</summary>
internal static class Generators
{
    public static readonly IReadOnlyList<Generator> All =
    [
        new FinishedFiles(),
        new Backgrounds(),
        new LocalisedTexts(),
        new FontFiles(),
        new IconPictures(),
        new Shadows(),
        new StagePictures(),
        new Sounds(),
        new AvatarShaders(),
        new SkinRamps(),
        new AvatarCatalogue(),
        new AvatarSkeletons(),
        new AvatarMotion(),
        new AvatarHeads(),
        new AvatarHair(),
        new AvatarClothes(),
        new AvatarHeadwear(),
        new ClosetIcons(),
        new Portraits(),
        new Slideshow(),
    ];
}
