namespace Tesmira.LocalServers;

/// <summary>
/// Adds a feature's routes to the servers. Every class that implements this is found by reflection and created once, when the servers start, and so
/// is each class that its constructor needs. One that is an <see cref="IHostedService"/> too is started and stopped with them.
/// </summary>
internal interface IFeature
{
    void Map(Routes routes);
}

/// <summary>Where a feature maps its routes.</summary>
/// <param name="Open">For everybody, without a token.</param>
/// <param name="SignedIn">For a valid session; <see cref="LocalServers.Gateway.CurrentUser"/> tells whose.</param>
/// <param name="Gateway">Like <paramref name="SignedIn"/>, but below "gateway/api".</param>
/// <param name="Host">Below "host", for programs that send the key from the address file.</param>
/// <param name="Commands">The commands that journeys run with "servers COMMAND".</param>
internal sealed record Routes(
    IEndpointRouteBuilder Open,
    IEndpointRouteBuilder SignedIn,
    IEndpointRouteBuilder Gateway,
    IEndpointRouteBuilder Host,
    Commands Commands
);

internal static class Features
{
    /// <summary>Registers every feature with all that it needs. What was registered before is left as it is.</summary>
    public static void AddFeatures(this IServiceCollection services)
    {
        var types = typeof(IFeature).Assembly.GetTypes().Where(type => type.IsAssignableTo(typeof(IFeature)) && !type.IsAbstract);
        foreach (var type in types.OrderBy(type => type.Name, StringComparer.Ordinal))
        {
            services.AddWithCollaborators(type);
            services.AddSingleton(typeof(IFeature), provider => provider.GetRequiredService(type));
        }
    }

    public static void AddWithCollaborators(this IServiceCollection services, Type type)
    {
        if (type.Assembly != typeof(IFeature).Assembly || services.Any(known => known.ServiceType == type))
            return;
        services.AddSingleton(type);
        if (type.IsAssignableTo(typeof(IHostedService)))
            services.AddSingleton(typeof(IHostedService), provider => provider.GetRequiredService(type));
        foreach (var parameter in type.GetConstructors().SelectMany(constructor => constructor.GetParameters()))
            services.AddWithCollaborators(parameter.ParameterType);
    }
}
