/*
 * Finds the game's camera by its LowLoadCamera, even while inactive; null without one.
 */
namespace Tesmira.Fishing;

public static class VodoCameraInjector
{
    public static Camera? GetVodoCamera() => App.Scene.Get<LowLoadCamera>(inactiveToo: true)?.Owner.Require<Camera>();
}
