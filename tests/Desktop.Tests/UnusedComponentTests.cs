/*
 * Compares all component classes of the assemblies with those that templates name or code can
 * create, and fails with the names of the rest. AddedByCode reads the instructions of all methods:
 * it collects constructed types and notes which type arguments are given to which generic
 * parameters, then follows these from the T of Add, Bind and To down to real classes. Bases counts
 * a class as used when a class derived from it is. Exceptions belong in Kept, by class name.
 */
using System.Reflection;
using System.Reflection.Emit;

namespace Tesmira.Desktop;

/// <summary>Finds components that nothing uses.</summary>
public class UnusedComponentTests
{
    /// <summary>Components that no template and no code of ours uses, with the reason why they stay.</summary>
    private static readonly Dictionary<string, string> Kept = new()
    {
        ["MeshCollider"] = "ground that is not flat, which no world has yet",
        ["SkinColor"] = "gives the avatar of an object a skin of its own; its static members serve every avatar",
    };

    [Fact]
    public void Every_component_stands_on_a_template_or_is_added_by_code()
    {
        var assemblies = AllTemplates.Assemblies;
        // Both sides must have the same form: GetTypes returns generic classes as definitions, and
        // so does Bases.
        var used = AllTemplates.Components.Concat(AddedByCode(assemblies)).SelectMany(Bases).ToHashSet();
        var unused = assemblies
            .SelectMany(static assembly => assembly.GetTypes())
            .Where(type => type.IsSubclassOf(typeof(Component)) && !type.IsAbstract && !used.Contains(type))
            // HostScreens makes each of these.
            .Where(static type => !type.IsSubclassOf(typeof(HostHandler)))
            .Select(static type => type.Name)
            .Except(Kept.Keys)
            .Order(StringComparer.Ordinal)
            .ToArray();
        Assert.True(unused is [], "Nobody can meet these:\n" + string.Join('\n', unused));
    }

    /// <summary>What is constructed, or can be the T of <c>Add&lt;T&gt;</c>, also by way of generic methods and classes that hand on their own.</summary>
    private static HashSet<Type> AddedByCode(Assembly[] assemblies)
    {
        var added = new HashSet<Type>();
        var givenTo = new Dictionary<Type, HashSet<Type>>();
        foreach (var method in assemblies.SelectMany(CodeReader.MethodsOf))
        foreach (var (code, named) in CodeReader.Read(method))
        {
            // Keyed by the parameter of the definition, so that all calls of one generic method
            // are gathered in one place, whatever they are called with.
            if (named is MethodInfo { IsGenericMethod: true } called)
                Note(called.GetGenericMethodDefinition().GetGenericArguments(), called.GetGenericArguments());
            // The same for generic classes, whose parameters may be handed on by their methods.
            if (named is MethodBase { DeclaringType: { IsGenericType: true } type })
                Note(type.GetGenericTypeDefinition().GetGenericArguments(), type.GetGenericArguments());
            if (code == OpCodes.Newobj)
                added.Add(((MethodBase)named).DeclaringType!);
        }

        // The search starts at the first type parameter of each generic Add, Bind or To of these
        // three classes.
        var open = new Stack<Type>(
            from type in new[] { typeof(SceneObject), typeof(Container), typeof(Binding) }
            from method in type.GetMethods()
            where method is { Name: "Add" or "Bind" or "To", IsGenericMethod: true }
            select method.GetGenericArguments()[0]
        );
        // Say a method Make<U> calls Add<U>, and somebody calls Make<Button>. The T of Add was
        // given U, which is itself a parameter and so is pushed; U was given Button, which is
        // added. Add returns true only the first time, so parameters that hand on to each other in
        // a circle do not keep the loop going.
        while (open.TryPop(out var parameter))
            foreach (var given in givenTo.GetValueOrDefault(parameter, []))
                if (added.Add(given) && given.IsGenericParameter)
                    open.Push(given);
        return added;

        void Note(Type[] parameters, Type[] arguments)
        {
            foreach (var (parameter, argument) in parameters.Zip(arguments))
            {
                // TryAdd leaves a set that is already there alone, so arguments from several calls
                // add up.
                givenTo.TryAdd(parameter, []);
                givenTo[parameter].Add(argument);
            }
        }
    }

    private static IEnumerable<Type> Bases(Type type)
    {
        // Begins with the type itself and goes up to object.
        for (var above = type; above != null; above = above.BaseType)
            yield return above.IsGenericType ? above.GetGenericTypeDefinition() : above;
    }
}
