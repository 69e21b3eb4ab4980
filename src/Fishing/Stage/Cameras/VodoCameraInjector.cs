namespace Tesmira.Fishing;

public static class VodoCameraInjector
{
    public static Camera? GetVodoCamera() => VodoBaseManager.Instance?.VodoCamera;
}
