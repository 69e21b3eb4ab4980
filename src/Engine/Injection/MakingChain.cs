using System.Text;

namespace Engine;

/// <summary>
/// The instances that are being made now, from the first request inwards; a container shares the chain with all below it. It detects circular
/// dependencies, and adds to every error message how the request came about.
/// </summary>
internal sealed class MakingChain
{
    private readonly List<Making> _inProgress = [];

    /// <summary>Begins to make an instance; throws if its binding is already making one, unless that binds a factory.</summary>
    public Making Begin(Type type, Binding? binding, Arguments arguments)
    {
        if (binding is { IsFactory: false } && _inProgress.Exists(other => other.Binding == binding))
            throw Fault($"{Names.Of(type)} needs itself. Let one of the circle ask for the other with an [Inject] member, and be single.");
        var making = new Making(this, type, binding, arguments);
        _inProgress.Add(making);
        return making;
    }

    public void End(Making making) => _inProgress.Remove(making);

    public InvalidOperationException Fault(string message)
    {
        var text = new StringBuilder(message);
        foreach (var making in Enumerable.Reverse(_inProgress))
            text.Append("\n  for ").Append(making);
        return new InvalidOperationException(text.ToString());
    }
}
