namespace Benchmarks;

/// <summary>An interface that is drawn into a texture and shown by an image of another canvas, with one thing that always moves.</summary>
public sealed class DocumentInsideTexture : InterfaceBenchmark
{
    private int _frame;

    public override void SetUp()
    {
        base.SetUp();
        var document = Root.Require<Canvas>();
        document.Target = new RenderTarget(540, 960);
        var image = new SceneObject("Image", new SceneObject("Screen").Add<Canvas>().Owner).Add<TextureImage>();
        image.Texture = document.Target;
        image.Owner.Rect.AnchorMin = Vector2.Zero;
        image.Owner.Rect.AnchorMax = Vector2.One;
    }

    public override void BeforeFrame()
    {
        Images[5].FillAmount = _frame++ % 60 / 60f;
        Images[5].Fill = FillFrom.Left;
        base.BeforeFrame();
    }
}
