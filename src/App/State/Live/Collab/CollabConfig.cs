namespace Tesmira.Features;

/// <summary>
/// How many guests an owner may allow, and which passwords are valid. While the servers announce the event for April Fools' Day, the steps are
/// 1, 2, 3 and 99.
/// </summary>
public sealed class CollabConfig
{
    public const int MinCollabSettingNum = 1;
    public const int MaxCollabSettingNum = 3;
    public const int AprilFool2021MaxCollabSettingNum = 99;
    public const int DefaultMaxParticipant = 3;

    public static bool CheckCollabSettingPassword(string password) => password.Length is 0 or 4;

    public bool CheckCollabSettingNum(int number, bool isAprilFool) => number > 0 && number <= GetMaxCollabSettingNum(isAprilFool);

    public int GetMinCollabSettingNum() => MinCollabSettingNum;

    public int GetMaxCollabSettingNum(bool isAprilFool = false) => isAprilFool ? AprilFool2021MaxCollabSettingNum : MaxCollabSettingNum;

    public int AddCollabSettingNum(int num, bool isAprilFool) =>
        IsAprilFoolCollabNum(num + 1) ? GetMaxCollabSettingNum(isAprilFool) : Math.Max(num + 1, MinCollabSettingNum);

    public int ReduceCollabSettingNum(int num, bool isAprilFool) => Math.Clamp(num - 1, MinCollabSettingNum, MaxCollabSettingNum);

    /// <summary>Whether the guests are too many for the stage, and are shown as icons.</summary>
    public bool IsAprilFoolCollabNum(int number) => number > MaxCollabSettingNum;

    public bool IsMaxCollabSettingNum(int count, bool isAprilFool = false) => count >= GetMaxCollabSettingNum(isAprilFool);

    public bool IsMinCollabSettingNum(int count) => count <= MinCollabSettingNum;
}
