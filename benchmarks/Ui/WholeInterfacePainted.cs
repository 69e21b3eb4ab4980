/*
 * Calls ChangeAll before each frame, so that no frame finds the interface at rest.
 */
namespace Benchmarks;

public sealed class WholeInterfacePainted : InterfaceBenchmark
{
    public override void BeforeFrame() => ChangeAll();
}
