/*
 * Sets up a still scene: a camera and 200 cubes that share one material, each with nine empty
 * children, which makes 2,000 objects. The base class's SetUp runs last.
 */
namespace Benchmarks;

/// <summary>2,000 objects in the world, 300 elements over it, and nothing happens.</summary>
public sealed class Idle : InterfaceBenchmark
{
    public override void SetUp()
    {
        var material = new Material(Shader.Find("Engine/Toon")!);
        material.Set("_Color", new Color(0.9f, 0.5f, 0.6f));
        new SceneObject("camera") { Position = new Vector3(0, 0, -20) }
            .Add<Camera>()
            .Clear = CameraClear.Color;
        for (var i = 0; i < 200; i++)
        {
            // Ten columns and twenty rows around the origin: the first cube is at (-4.5, -9.5),
            // the last at (4.5, 9.5).
            var group = new SceneObject("group") { Position = new Vector3(i % 10 - 4.5f, i / 10 - 9.5f, 0), LocalScale = new Vector3(0.6f) };
            var renderer = group.Add<MeshRenderer>();
            renderer.Mesh = Mesh.Primitive(MeshShape.Cube);
            renderer.SharedMaterials = [material];
            for (var child = 0; child < 9; child++)
                _ = new SceneObject("child", group);
        }
        base.SetUp();
    }
}
