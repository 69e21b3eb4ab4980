using System.Reflection;

namespace Engine;

/// <summary>Something that a class asks for: a type, perhaps an identifier, and whether it can do without.</summary>
internal sealed record Dependency(string Name, Type Type, object? Id, bool Optional, object? Default)
{
    public static Dependency Of(ParameterInfo parameter) =>
        new(
            parameter.Name!,
            parameter.ParameterType,
            parameter.GetCustomAttribute<InjectAttribute>()?.Id,
            parameter.HasDefaultValue || new NullabilityInfoContext().Create(parameter).WriteState == NullabilityState.Nullable,
            parameter.HasDefaultValue ? parameter.DefaultValue : null
        );
}
