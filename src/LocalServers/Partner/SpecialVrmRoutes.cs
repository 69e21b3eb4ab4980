using System.Text.Json;

namespace Tesmira.LocalServers;

/// <summary>The public storage of VRM files for looks named "…-vrm". Here all such looks get the sample file from the content.</summary>
internal sealed class SpecialVrmRoutes(Users users, Looks looks, ServerOptions options) : IFeature
{
    private const string Suffix = "-vrm";

    public void Map(Routes routes)
    {
        routes.Open.MapGet("origin/app_image/vrm/{user}/{look:int}.vrm", Serve).AllowAnonymous();
        routes.Commands.Add("vrm-look", (User user) => MarkCurrentLook(user));
    }

    private IResult Serve(string user, int look) =>
        users.Find(user) is not null && ((string?)looks.Of(user).All.ElementAtOrDefault(look)?["name"])?.EndsWith(Suffix) == true
            ? Results.File(Path.Combine(options.ContentFolder, "master", "files", "app_image", "vrm", "sample.vrm"), "model/gltf-binary")
            : Results.NotFound();

    private void MarkCurrentLook(User user)
    {
        var look = looks.Current(user.Id).Deserialize<Look>(Calls.Format)!;
        looks.Save(user.Id, look with { Name = look.Name + Suffix });
    }
}
