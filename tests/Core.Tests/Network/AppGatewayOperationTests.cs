/*
 * Checks how operations that the gateway attaches to an error are found by name and how their
 * parameters are read, with a maintenance window as the example.
 */
namespace Tesmira.Core;

public class AppGatewayOperationTests
{
    /// <summary>
    /// The window begins at 10:00 with an offset of nine hours, which is 01:00 UTC, and ends at
    /// 03:00 UTC. The start belongs to it and the end does not.
    /// </summary>
    private const string Reply = """
        { "ok": false, "payload": { "errorCode": 2147483702 }, "operations": [
            { "name": "showmaintenancewindow", "param": { "id": 6 } },
            { "name": "ShowMaintenanceWindow", "param": { "id": 7, "startTime": "2026-01-01T10:00:00+09:00", "endTime": "2026-01-01T03:00:00Z" } },
            { "name": "CreateAvatar", "param": [1] } ] }
        """;

    [Theory]
    [InlineData("2026-01-01T00:59:59Z", false)]
    [InlineData("2026-01-01T01:00:00Z", true)]
    [InlineData("2026-01-01T03:00:00Z", false)]
    public void The_gateway_announces_its_maintenance(string now, bool rests)
    {
        var operations = ServerJson.Read<ServerErrorResponse>(Reply)!.Operations;
        // The name must match in case: the entry in small letters with id 6 comes first but is
        // passed over for the one with id 7.
        var window = WindowOf(AppGatewayOperationName.ShowMaintenanceWindow);
        Assert.Equal((7u, rests), (window.Id, window.InMaintenance(DateTimeOffset.Parse(now))));
        // The parameter of this operation is an array, which does not fit the type. Reading it
        // gives the default value and does not throw.
        Assert.Equal(default, WindowOf(AppGatewayOperationName.CreateAvatar));
        Assert.False(AppGatewayOperationUtility.TryGetOperationByName(operations, "Dance", out _));

        OperationShowMaintenanceWindow WindowOf(string name)
        {
            Assert.True(AppGatewayOperationUtility.TryGetOperationByName(operations, name, out var operation));
            return AppGatewayOperationUtility.ParseParam<OperationShowMaintenanceWindow>(operation.Param);
        }
    }
}
