namespace Tesmira.Fishing;

/// <summary>Put into a scene, it asks for the user once, so that a developer sees whether the server answers.</summary>
public sealed class RequestTest : Component
{
    [Inject]
    private readonly ApiManager _apiManager;

    protected override void OnStart() => _apiManager.Request(new GetUserApi { Request = new() }).Forget();
}
