/*
 * Builds a lamp from markup before a ray that runs from the origin along Z, and checks whether
 * FindAt returns its dispatcher. The lamp has a wide box collider, a thin post and a large light
 * sphere, so a ray can hit the box and yet miss the visible lamp.
 */
namespace Tesmira.Worlds;

public class FurnitureTapTests
{
    /// <summary>
    /// At x = 0.2 the ray is inside the box, which reaches 0.25 to each side, but misses the post,
    /// which reaches 0.025. That is refused at distance 1 and accepted at distance 3.
    /// </summary>
    [Theory]
    [InlineData("0 0 1", false, true)]
    [InlineData("0.2 0 1", false, false)]
    [InlineData("0.2 0 1", true, false)]
    [InlineData("0.2 0 3", false, true)]
    public void Right_before_the_camera_only_a_tap_on_a_lamp_itself_is_for_it(string at, bool isLit, bool isForLamp)
    {
        using var script = new TestScript(
            $"""
            <Object name='IsOn'><WorldBoolVariable /></Object>
            <Object name='Lamp' at='{at}'>
              <WorldSetActiveAction target='Light' toActive='@IsOn' />
              <RoomFurnitureTapDispatcher action='.' />
              <Object name='Model'>
                <BoxCollider size='0.5 2 0.5' />
                <Object name='Post' scale='0.05 2 0.05'><MeshRenderer mesh='Engine/Cube' /></Object>
                <Object name='Light' active='{isLit}' scale='1.5 1.5 1.5'><MeshRenderer mesh='Engine/Sphere' /></Object>
              </Object>
            </Object>
            """
        );
        var glow = new Material(Shader.Find("Engine/Copy")!);
        // The lit case expects no hit, so a sphere with a shader of this name must not count as
        // the lamp itself.
        glow.Shader.Name = "Room/Glow";
        script["Light"].Require<MeshRenderer>().SharedMaterials = [glow];
        foreach (var name in (string[])["Model", "Post", "Light"])
            script[name].Layer = LayerValue.MultiGameLayer;
        script.App.Seconds(0.1f);

        Assert.Equal(isForLamp, RoomFurnitureTapDispatcher.FindAt(new Ray(Vector3.Zero, Vector3.UnitZ)) != null);
    }
}
