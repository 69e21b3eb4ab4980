using System.Globalization;

namespace Tesmira.Features;

/// <summary>Writes today's date with an image for each character. The characters run towards −X, which is to the right on the stage.</summary>
public sealed class DiaryGift : GiftBehaviour
{
    [Authored]
    private readonly SceneObject _imageTextCanvas;

    [Authored]
    private readonly List<ImageTextGift> _imageTextGifts = [];

    protected override bool SetUp()
    {
        foreach (var (index, character) in DateTime.Now.ToString("yyyy.M.d", CultureInfo.InvariantCulture).Index())
            if (_imageTextGifts.Find(image => image.Key == character.ToString()) is { } image)
            {
                var copy = image.Value.Copy(_imageTextCanvas);
                copy.Rect.Position -= Vector2.UnitX * copy.Rect.SizeDelta.X * index;
                copy.Active = true;
            }
        return true;
    }

    public sealed class ImageTextGift
    {
        [Authored]
        public string Key { get; set; } = "";

        [Authored]
        public SceneObject Value { get; set; }
    }
}
