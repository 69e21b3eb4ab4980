/*
 * Builds the interface that the cases derived from it change and draw. SetUp places panels, small
 * tiles, a masked list and a bottom row, all through Add, which also records the images and
 * labels. Derived cases reach them through the protected properties, which are empty or null until
 * SetUp has run.
 */
namespace Benchmarks;

/// <summary>An interface of 300 elements with shadows, texts, emoji and a clipped list.</summary>
public abstract class InterfaceBenchmark : Benchmark
{
    private static readonly string[] Words =
    [
        "配信中 LIVE 🔴",
        "こんにちは！Hello 👋",
        "ギフト 🎁 ×12",
        "Avatar AVATAR",
        "家族 👨‍👩‍👧‍👦 family",
        "東京 Tokyo 🗼",
        "髙橋さん・葛飾区 🐟",
    ];

    private Sprite _shadow = null!;
    private bool _darker;

    public override bool Draws => true;

    protected SceneObject Root { get; private set; } = null!;
    protected SceneObject List { get; private set; } = null!;
    /// <summary>
    /// Holds the images in the order they were added, without the shadows, so ChangeAll leaves
    /// those alone.
    /// </summary>
    protected List<Image> Images { get; } = [];
    protected List<PlainText> Texts { get; } = [];

    public override void SetUp()
    {
        _shadow = MakeShadow();
        Root = new SceneObject("Canvas").Add<Canvas>().Owner;
        // Four columns and ten rows: panel 5 is at (141, 40). The last ten have no text.
        for (var i = 0; i < 40; i++)
            Add(Root, 10 + i % 4 * 131, 10 + i / 4 * 30, 126, 25, new Color(0.13f, 0.3f, 0.6f, 0.8f), shadow: true, text: i < 30);
        for (var i = 0; i < 120; i++)
            Add(Root, 10 + i % 20 * 26, 320 + i / 20 * 28, 22, 22, new Color(1, 1, 1, 0.4f));
        List = Place("List", Root, 12, 500, 516, 350);
        List.Add<Mask>();
        // The 30 rows reach down to 1440, but the list is 350 high, so the mask cuts most of them
        // off.
        for (var i = 0; i < 30; i++)
        {
            Add(List, 6, 6 + i * 48, 504, 42, new Color(0.2f, 0.1f, 0.3f, 0.6f));
            Add(List, 12, 11 + i * 48, 32, 32, new Color(1, 0.6f, 0.7f));
            Add(List, 52, 15 + i * 48, 330, 24, new Color(1, 1, 1, 0.2f), text: true);
        }
        for (var i = 0; i < 15; i++)
            Add(Root, 12 + i * 35, 880, 31, 60, Color.White, shadow: true);
    }

    /// <summary>Every element changes, so all is painted again.</summary>
    protected void ChangeAll()
    {
        // Switching between two values makes each call a real change; setting the same colour
        // again would not be one.
        _darker = !_darker;
        foreach (var image in Images)
            image.Color = image.Color with { B = _darker ? 0.4f : 0.5f };
    }

    private static SceneObject Place(string name, SceneObject parent, float x, float y, float width, float height)
    {
        var element = new SceneObject(name, parent);
        var rect = element.Rect;
        // Anchors and pivot are at the top left, and y points up. Callers give y as the distance
        // down from the top, hence the minus below.
        rect.AnchorMin = Vector2.UnitY;
        rect.AnchorMax = Vector2.UnitY;
        rect.Pivot = Vector2.UnitY;
        rect.Position = new(x, -y);
        rect.SizeDelta = new(width, height);
        return element;
    }

    private void Add(SceneObject parent, float x, float y, float width, float height, Color color, bool shadow = false, bool text = false)
    {
        // The shadow reaches 16 beyond the image on each side and is added before it.
        if (shadow)
            Place("Shadow", parent, x - 16, y - 16, width + 32, height + 32).Add<Image>().Sprite = _shadow;
        var image = Place("Image", parent, x, y, width, height).Add<Image>();
        image.Color = color;
        image.Radius = new Vector4(12, 12, 4, 12);
        Images.Add(image);
        if (!text)
            return;
        var label = Place("Label", image.Owner, 8, 0, width - 16, height).Add<PlainText>();
        // Counts the labels made so far, so the eighth begins again with the first text.
        label.Text = Words[Texts.Count % Words.Length];
        label.Size = 13;
        label.Align = new Vector2(0, 0.5f);
        Texts.Add(label);
    }

    private static Sprite MakeShadow()
    {
        const int size = 70;
        var texture = new ImageTexture(size, size);
        for (var i = 0; i < size * size; i++)
        {
            // Pixels to the nearest edge, 0 at the rim. Alpha grows by 2 for each and stops at 40:
            // a pixel 3 from the edge gets 6.
            var fromEdge = Math.Min(Math.Min(i % size, i / size), Math.Min(size - 1 - i % size, size - 1 - i / size));
            texture.Pixels[i * 4 + 3] = (byte)(Math.Min(fromEdge, 20) * 2);
        }
        texture.Apply();
        // Borders of 34 on both sides leave 2 of the 70 pixels to be stretched, so the soft rim
        // keeps its width at any size.
        return new Sprite(texture, new Rect(0, 0, size, size), new Vector2(0.5f), border: new Vector4(34));
    }
}
