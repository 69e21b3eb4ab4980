/*
 * Binds a single VosselService and a VosselAvatar factory that works from the prefab template.
 */
namespace Tesmira.Features;

/// <summary>Talks among several people.</summary>
public static class TalkInstaller
{
    public static void Install(Container container)
    {
        container.Bind<VosselService>().Single();
        container.BindFactory<VosselAvatar.Factory>().FromTemplate("Tesmira/Prefabs/Vossel/VosselAvatar");
    }
}
