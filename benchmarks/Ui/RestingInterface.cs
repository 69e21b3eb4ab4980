/*
 * Builds a scene once and then leaves it alone: plain objects outside the canvas, and image
 * buttons of 20 by 20 within it, with no step of its own before a frame.
 */
namespace Benchmarks;

/// <summary>2,000 objects and 300 elements, of which none changes.</summary>
public sealed class RestingInterface : Benchmark
{
    public override void SetUp()
    {
        for (var i = 0; i < 2000; i++)
            new SceneObject("Object");
        var canvas = new SceneObject("Canvas").Add<Canvas>().Owner;
        for (var i = 0; i < 300; i++)
        {
            var element = new SceneObject("Element", canvas).Add<Image>().Owner;
            element.Rect.SetSize(new(20, 20));
            element.Add<Button>();
        }
    }
}
