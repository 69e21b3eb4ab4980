namespace Tesmira.Worlds;

public class ExpressionTests
{
    /// <summary>
    /// Thing refers to Ball, and Nobody holds no player. Arm is turned 90 degrees around y, so
    /// Ball's local 0 0 2 points along x and its global position is 1 + 2 = 3 0 0.
    /// </summary>
    private const string Scene = """
        <Object name='Yes'><WorldBoolVariable value='true' /></Object>
        <Object name='Seven'><WorldIntVariable value='7' /></Object>
        <Object name='Numbers'><WorldListIntVariable value='4 5 6' /></Object>
        <Object name='Thing'><WorldTransformVariable value='Ball' /></Object>
        <Object name='Nobody'><WorldPlayerVariable /></Object>
        <Object name='Me'><WorldGetMyPlayerExpression /></Object>
        <Object name='Seat'><WorldRidableItem targetPoint='.' /></Object>
        <Object name='Arm' at='1 0 0' angles='0 90 0'><Object name='Ball' at='0 0 2'><RigidBody /></Object></Object>
        """;

    /// <summary>
    /// Integer division truncates, so 7 / -2 is -3; a zero divisor gives 0, and -2147483648 / -1
    /// wraps instead of throwing. Equal on floats is exact. Halves round to the even number: 2.5 to
    /// 2 and -1.5 to -2. The random range excludes its upper end unless both ends are equal. When
    /// min exceeds max, clamping 5 to 10..0 gives 10. An index outside the list gives the default
    /// 0, and a vector too short to normalize becomes zero.
    /// </summary>
    [Theory]
    [InlineData("All", "list=''", "True")]
    [InlineData("All", "list='true @Yes false'", "False")]
    [InlineData("Any", "list=''", "False")]
    [InlineData("Any", "list='false @Yes'", "True")]
    [InlineData("Not", "value='@Yes'", "False")]
    [InlineData("CompareInt", "left='@Seven' right='7' method='GreaterThanOrEqual'", "True")]
    [InlineData("CompareInt", "left='@Seven' right='7' method='LessThan'", "False")]
    [InlineData("CompareFloat", "left='1' right='1.0000001' method='Equal'", "False")]
    [InlineData("IfInt", "condition='@Yes' trueValue='1' falseValue='2'", "1")]
    [InlineData("VantorObjectCompare", "left='@Thing' right='@Thing'", "True")]
    [InlineData("VantorObjectCompare", "left='@Thing' right='@Me'", "False")]
    [InlineData("VantorObjectIsNull", "targetObject='@Nobody'", "True")]
    [InlineData("ArithmeticInt", "left='2147483647' right='1' method='Add'", "-2147483648")]
    [InlineData("ArithmeticInt", "left='7' right='-2' method='Divide'", "-3")]
    [InlineData("ArithmeticInt", "left='7' right='0' method='Divide'", "0")]
    [InlineData("ArithmeticInt", "left='-2147483648' right='-1' method='Divide'", "-2147483648")]
    [InlineData("ArithmeticInt", "left='-2147483648' right='-1' method='Modulo'", "0")]
    [InlineData("ArithmeticInt", "left='-7' right='3' method='Modulo'", "-1")]
    [InlineData("ArithmeticInt", "left='$missing' right='3' method='Minus'", "-3")]
    [InlineData("ArithmeticFloat", "left='1' right='-0' method='Divide'", "0")]
    [InlineData("ArithmeticFloat", "left='-5.5' right='2' method='Modulo'", "-1.5")]
    [InlineData("ArithmeticFloat", "left='1.5' right='3' method='Multiple'", "4.5")]
    [InlineData("ClampInt", "value='5' min='10' max='0'", "10")]
    [InlineData("ClampInt", "value='@Seven' min='0' max='6'", "6")]
    [InlineData("ConvertFloatToInt", "value='2.5'", "2")]
    [InlineData("ConvertFloatToInt", "value='-1.5'", "-2")]
    [InlineData("ConvertIntToFloat", "value='@Seven'", "7")]
    [InlineData("GetRandomRange", "min='3' max='3'", "3")]
    [InlineData("GetRandomRange", "min='3' max='4'", "3")]
    [InlineData("GetMemberCount", "", "0")]
    [InlineData("GetMyPlayer", "", "Player2")]
    [InlineData("PlayerFindByMemberId", "memberId='1'", "Player1")]
    [InlineData("PlayerFindByMemberId", "memberId='0'", "nothing")]
    [InlineData("PlayerGetMemberId", "player='@Me'", "2")]
    [InlineData("PlayerGetMemberId", "player='@Nobody'", "0")]
    [InlineData("PlayerGetRole", "player='@Me'", "3")]
    [InlineData("PlayerGetRole", "", "0")]
    [InlineData("IsRidable", "list='Seat'", "True")]
    [InlineData("IsRidable", "", "False")]
    [InlineData("Vector3Add", "left='1 2 3' right='1 1 1'", "2 3 4")]
    [InlineData("Vector3Subtract", "left='1 2 3' right='1 1 1'", "0 1 2")]
    [InlineData("Vector3Multiple", "left='1 2 3' right='2'", "2 4 6")]
    [InlineData("Vector3Create", "x='1' z='3'", "1 0 3")]
    [InlineData("Vector3GetField", "vector3='1 2 3' field='Z'", "3")]
    [InlineData("Vector3ChangeField", "vector3='1 2 3' value='9' field='Y'", "1 9 3")]
    [InlineData("Vector3GetMagnitude", "vector3='3 4 0'", "5")]
    [InlineData("Vector3GetMagnitude", "vector3='3 4 0' useSqrMagnitude='true'", "25")]
    [InlineData("Vector3Normalize", "vector3='0 3 4'", "0 0.6 0.8")]
    [InlineData("Vector3Normalize", "vector3='0.000001 0 0'", "0 0 0")]
    [InlineData("QuaternionFromEulerAngles", "eulerAngles='0 90 0'", "0 0.71 0 0.71")]
    [InlineData("QuaternionGetEulerAngles", "quaternion='-10 20 30'", "350 20 30")]
    [InlineData("QuaternionLerp", "a='0 0 0' b='0 90 0' t='7'", "0 0.71 0 0.71")]
    [InlineData("QuaternionLerp", "a='0 0 0' b='0 160 0' t='0.25' useSlerp='true'", "0 0.34 0 0.94")]
    [InlineData("QuaternionLookRotation", "forward='0 0 1'", "0 0 0 1")]
    [InlineData("TransformGetPosition", "targetTransform='@Thing'", "0 0 2")]
    [InlineData("TransformGetPosition", "targetTransform='Ball' useGlobalPosition='true'", "3 0 0")]
    [InlineData("TransformGetRotation", "targetTransform='Ball' useGlobalRotation='true'", "0 0.71 0 0.71")]
    [InlineData("TransformGetRotation", "", "0 0 0 0")]
    [InlineData("TransformGetForward", "targetTransform='Ball'", "1 0 0")]
    [InlineData("RigidbodyGetVelocity", "targetRigidbody='Ball'", "0 5 0")]
    [InlineData("ComponentGetTransform", "component='@Me'", "Player2")]
    [InlineData("ComponentGetRigidbody", "gameObject='@Thing'", "Ball")]
    [InlineData("ComponentGetRigidbody", "gameObject='Arm' component='Ball'", "nothing")]
    [InlineData("ListAnyGetCount", "listValue='@Numbers'", "3")]
    [InlineData("ListAnyGetCount", "", "0")]
    [InlineData("ListIntGetItem", "list='@Numbers' index='1'", "5")]
    [InlineData("ListIntGetItem", "list='4 5' index='2'", "0")]
    [InlineData("ListIntGetItem", "list='$missing' index='0'", "0")]
    public void An_expression_gives_the_expected_value(string name, string inputs, string expected)
    {
        // Rotations print as quaternions with two decimals: a 90 degree yaw is sin 45 and cos 45,
        // hence 0 0.71 0 0.71. The blend factor is clamped, so t of 7 acts as 1. A slerp of 0.25
        // towards 160 degrees is 40 degrees, with sin 20 = 0.34 and cos 20 = 0.94. Angles come
        // back in the range from 0, so -10 reads as 350.
        using var script = new TestScript($"{Scene}<Object name='It'><World{name}Expression {inputs} /></Object>");
        script.Join(1, WorldMatchMemberRole.Owner);
        script.Join(2, WorldMatchMemberRole.Visitor, isMine: true);
        // No frame runs between this and the read, so physics cannot alter the velocity.
        script["Ball"].Require<RigidBody>().Velocity = new(0, 5, 0);

        Assert.Equal(expected, script.Read("It"));
    }

    /// <summary>
    /// Notifications follow the inputs, not the result: 7 and 8 compare alike with 0, yet the
    /// observer hears of the change. An input used on both sides reports twice, and an expression
    /// that is its own input still reports once.
    /// </summary>
    [Theory]
    [InlineData("<WorldCompareIntExpression left='@Seven' right='0' />", 1)]
    [InlineData("<WorldIfIntExpression condition='@Yes' trueValue='1' falseValue='@Seven' />", 1)]
    [InlineData("<WorldArithmeticIntExpression left='@Seven' right='@Seven' />", 2)]
    [InlineData("<WorldArithmeticIntExpression left='@It' right='@Seven' />", 1)]
    [InlineData("<WorldNotExpression value='@Yes' />", 0)]
    public void An_expression_tells_when_an_input_changes(string expression, int updates)
    {
        // Heard starts at -1 because the observer also runs once at the start, which brings the
        // count to 0 before the writes.
        using var script = new TestScript(
            $"""
            {Scene}
            <Object name='It'>{expression}</Object>
            <Object name='Heard'><WorldIntVariable value='-1' /><WorldVariableObserver variable='It' action='.' /><WorldIncrementAction value='@Heard' /></Object>
            """
        );

        // Writing the value it already has must not notify; the change to 8 below accounts for the
        // whole count.
        script.Write("Seven", 7);
        script.Write("Seven", 8);

        Assert.Equal($"{updates}", script.Read("Heard"));
    }

    [Fact]
    public void An_expression_that_reads_itself_ends()
    {
        // Each nested read of itself adds 1 until the call budget stops the recursion, so the
        // result shows how deep it went.
        using var script = new TestScript("<Object name='It'><WorldArithmeticIntExpression left='@It' right='1' /></Object>");

        Assert.InRange(int.Parse(script.Read("It")), 100, WorldActionContext.MaximumCallCount);
    }
}
