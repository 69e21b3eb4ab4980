/*
 * Calls, by reflection, the methods marked [ClipEvent] on the components of an object. The first
 * Send works through a list and hands each entry to the second, which looks up the method by
 * component type and converts the text to its parameter. Errors are logged, so one failing method
 * does not stop the others.
 */
using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;

namespace Engine;

/// <summary>Finds and calls the methods that clip events name.</summary>
internal static class ClipEventCalls
{
    /// <summary>
    /// Filled on first use of a type; the inner tables are not changed after MethodsOf returns
    /// them.
    /// </summary>
    private static readonly ConcurrentDictionary<Type, Dictionary<string, MethodInfo>> Known = new();

    /// <summary>Makes all the calls and empties the list.</summary>
    public static void Send(SceneObject target, List<ClipEvent> calls)
    {
        // Indexing lets a called method append to the list, where foreach would throw.
        for (var i = 0; i < calls.Count; i++)
            Send(target, calls[i].Method, calls[i].Value);
        calls.Clear();
    }

    /// <summary>Calls the method on every component of the object that has it.</summary>
    public static void Send(SceneObject target, string name, string value)
    {
        var isHandled = false;
        foreach (var component in target.GetAll<Component>())
        {
            if (!Known.GetOrAdd(component.GetType(), MethodsOf).TryGetValue(name, out var method))
                continue;
            isHandled = true;
            try
            {
                // The flag delivers the method's own exception without a wrapper. Arguments runs
                // inside the try too, so text that cannot be converted is logged as well.
                method.Invoke(component, BindingFlags.DoNotWrapExceptions, null, Arguments(method, value), null);
            }
            catch (Exception error)
            {
                App.Log.Error(error, component);
            }
        }

        if (!isHandled)
            App.Log.Warning($"A clip calls '{name}' on '{target.Name}', where no component has such a [ClipEvent].", target);
    }

    private static object[]? Arguments(MethodInfo method, string value) =>
        method.GetParameters() is [var parameter] ? [Convert.ChangeType(value, parameter.ParameterType, CultureInfo.InvariantCulture)] : null;

    private static Dictionary<string, MethodInfo> MethodsOf(Type type)
    {
        // The walk starts at the type itself and TryAdd keeps the first find, so a derived method
        // wins over a base method of the same name.
        var methods = new Dictionary<string, MethodInfo>();
        for (var ancestor = type; ancestor != null; ancestor = ancestor.BaseType)
            foreach (var method in ancestor.GetMethods(AuthoredType.Declared))
                if (method.IsDefined(typeof(ClipEventAttribute)))
                    methods.TryAdd(method.Name, method);
        return methods;
    }
}
